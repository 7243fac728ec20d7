import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreMessageComponent } from '@/ui/message/message';
import { CoreKeptUntilComponent } from '@/ui/not-sent/kept-until';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import type { AddonMessagesMember } from '../messages.contract';
import type { MessageEntry } from './message-entries';

/** The messages of a conversation, by day. Nothing here is drawn anew while somebody types. */
@Component({
  selector: 'addon-messages-list',
  templateUrl: './message-list.html',
  styleUrl: './message-list.scss',
  imports: [
    CoreFormatDatePipe,
    CoreKeptUntilComponent,
    CoreMessageComponent,
    IonButton,
    IonSpinner,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonMessagesListComponent {
  readonly entries = input.required<MessageEntry[]>();
  readonly members = input.required<ReadonlyMap<number, AddonMessagesMember>>();
  /** The message above which the unread ones are announced. */
  readonly unreadFrom = input<number>();
  /** Screen readers say what comes after this one. Older ones that come to light aren't read out. */
  readonly newsAfter = input<number>();
  readonly showDelete = input(false);
  /** Whether some wait on this device. */
  readonly areWaiting = input(false);

  /** Whether there are older ones, whether they are on their way, and whether that has failed. */
  readonly canLoadMore = input(false);
  readonly isLoadingPrevious = input(false);
  readonly hasFailed = input(false);

  readonly loadPrevious = output<void>();
  readonly deleteMessage = output<MessageEntry>();
  readonly tryAgain = output<void>();

  protected readonly known = computed(() => this.entries().filter((entry) => !this.isNews(entry)));
  protected readonly news = computed(() => this.entries().filter((entry) => this.isNews(entry)));

  /** What isn't sent yet will have the next number. */
  private isNews({ id }: MessageEntry): boolean {
    return !id || id > (this.newsAfter() ?? Infinity);
  }
}

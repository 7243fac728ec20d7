import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  numberAttribute,
  output,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreSites } from '@/services/sites/sites';
import { CoreFilterHelper } from '@/services/text/filter';
import { CoreText } from '@/services/text/text';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreLongPressDirective } from '../directives/long-press';
import { CoreFormatTextComponent } from '../format-text/format-text';
import { CoreFormatDatePipe } from '../pipes/format-date';
import type { CoreUserAvatarUser } from '../user/person';
import { CoreUserAvatarComponent } from '../user/user-avatar';
import { toCopiedText } from './copied-text';
import { keepBlanks } from './kept-blanks';

/** What the bubble reads of a message, a comment or a line of a chat. */
export interface CoreMessageData {
  /** Whether to show who wrote it: on the first of several by the same person. */
  showUserData?: boolean;
  /** Whether to draw the tail: on the last of several by the same person. */
  showTail?: boolean;
  /** Written without a connection, and not sent yet. */
  pending?: boolean;
  /** On its way to the site. */
  isBeingSent?: boolean;
  /** Why the site has refused it. */
  problem?: string | null;
  /** Deleted without a connection. The site doesn't know yet. */
  deleted?: boolean;
  /** False when this person may not delete it. */
  delete?: boolean;
}

/** Messages reach the screen some seconds after they were sent. */
const FRESH_MS = 30_000;

/** What somebody said, as a bubble. A long press copies it. */
@Component({
  selector: 'core-message',
  templateUrl: './message.html',
  styleUrl: './message.scss',
  imports: [
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreLongPressDirective,
    CoreNotSentComponent,
    CoreUserAvatarComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    '[class.is-mine]': 'isMine',
    // Where news is read out, people needn't hear what they have said themselves.
    '[attr.aria-live]': "isMine ? 'off' : null",
    '[class.is-fresh]': 'isFresh',
    '[class.has-tail]': 'message()?.showTail',
  },
})
export class CoreMessageComponent {
  readonly message = input<CoreMessageData | null>();
  /** Who wrote it. */
  readonly user = input<CoreUserAvatarUser | null>();
  readonly text = input<string | null>('');
  /** In milliseconds. */
  readonly time = input(0, { transform: numberAttribute });
  /** Plug-ins may say it. It does nothing. */
  readonly instanceId = input(0, { transform: numberAttribute });
  /** Plug-ins may say it. It does nothing. */
  readonly contextLevel = input('system');
  readonly courseId = input<number>();
  /** Whether messages can be deleted now. */
  readonly showDelete = input(false, { transform: booleanAttribute });

  /* eslint-disable @angular-eslint/no-output-on-prefix */
  readonly onDeleteMessage = output<void>();
  readonly onUndoDeleteMessage = output<void>();
  /* eslint-enable @angular-eslint/no-output-on-prefix */
  /** Fires each time the text has been shown. */
  readonly afterRender = output<void>();

  protected readonly shownText = computed(() => keepBlanks(this.text() ?? ''));

  protected get isMine(): boolean {
    const userId = this.user()?.userid ?? this.user()?.id;

    return userId === CoreSites.getCurrentSiteUserId();
  }

  /** What has just been said slides in. The rest is there with the page. */
  protected get isFresh(): boolean {
    return Date.now() - this.time() < FRESH_MS;
  }

  protected get fullname(): string {
    return this.user()?.fullname || this.user()?.userfullname || '';
  }

  delete(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    this.onDeleteMessage.emit();
  }

  undoDelete(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    this.onUndoDeleteMessage.emit();
  }

  async copyMessage(): Promise<void> {
    const { text } = await CoreFilterHelper.getFiltersAndFormatText(this.shownText(), 'system', 0);
    await CoreText.copyToClipboard(toCopiedText(text));
  }
}

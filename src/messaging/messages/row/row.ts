import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonNote } from '@ionic/angular/ion-note';
import { TranslatePipe } from '@ngx-translate/core';

import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { onOneLine } from '@/services/text/one-line';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreDateDayOrTimePipe } from '@/ui/pipes/date-day-or-time';
import type { CoreUserAvatarUser } from '@/ui/user/person';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { AddonMessagesGroupPictureComponent } from '../group-picture';
import type { AddonMessagesUnsent } from '../services/unsent';

/** Somebody or a group in a list, with the last message or one that was found. */
@Component({
  selector: 'addon-messages-row',
  templateUrl: './row.html',
  styleUrl: './row.scss',
  imports: [
    AddonMessagesGroupPictureComponent,
    CoreDateDayOrTimePipe,
    CoreFormatTextComponent,
    CoreNotSentComponent,
    CoreUserAvatarComponent,
    IonBadge,
    IonIcon,
    IonItem,
    IonLabel,
    IonNote,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.is-unread]': 'unread()' },
})
export class AddonMessagesRowComponent {
  /** Markup; so is what stands below it. */
  readonly name = input.required<string>();
  readonly subname = input<string>();
  readonly user = input<(CoreUserAvatarUser & { showonlinestatus?: boolean }) | null>();
  readonly isGroup = input(false);
  readonly groupPicture = input<string>();

  /** Whether it is open beside the list. */
  readonly isCurrent = input(false);
  readonly detail = input(false);
  readonly isBlocked = input(false);
  readonly isMuted = input(false);

  /** In seconds. */
  readonly date = input<number>();
  /** Markup. */
  readonly message = input<string>();
  readonly sentByUser = input(false);
  /** What the user has written there and the site doesn't have. It shows in place of the last message. */
  readonly unsent = input<AddonMessagesUnsent>();
  /** Who wrote the message, in a group. */
  readonly sender = input<string>();
  /** How many messages weren't read; true when the site doesn't count them. */
  readonly unread = input<number | boolean>(0);

  readonly highlightName = input<string>();
  readonly highlightMessage = input<string>();

  protected readonly toLine = onOneLine;
  /** Of oneself everybody knows. */
  protected readonly canShowOnline = computed(
    () => !!this.user()?.showonlinestatus && this.user()?.id !== CoreSites.getCurrentSiteUserId(),
  );
  protected readonly author = computed(() => {
    if (this.sentByUser()) {
      return `${Translate.instant('addon.messages.you')}:`;
    }

    return this.sender() && `${this.sender()}:`;
  });
  protected readonly label = computed(() => {
    const unread = this.unread();
    const key = unread === true ? 'addon.messages.newmessages' : 'addon.messages.unreadmessages';
    const note = unread && Translate.instant(key, { $a: unread });

    return [onOneLine(this.name()), note].filter(Boolean).join(', ');
  });
}

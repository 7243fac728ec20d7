import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreGroup } from '@/services/course/groups.contract';
import { CoreSites } from '@/services/sites/sites';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreListItemDirective } from '@/ui/list/list-item';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreDateDayOrTimePipe } from '@/ui/pipes/date-day-or-time';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import type { AddonModForumOfflineDiscussionRecord } from '../../forum-offline';
import type { AddonModForumDiscussionRecord, AddonModForumRecord } from '../../forum.contract';
import { type AddonModForumDiscussionOption, getDiscussionOptions } from '../discussion-options';
import type { AddonModForumDiscussionItem } from './discussions-source';

/** A discussion in the list of its forum, with what can be done with it. */
@Component({
  selector: 'addon-mod-forum-discussion-row',
  templateUrl: './discussion-row.html',
  styleUrl: './discussion-row.scss',
  imports: [
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreDateDayOrTimePipe,
    CoreListItemDirective,
    CoreNotSentComponent,
    CoreUserAvatarComponent,
    IonBadge,
    IonIcon,
    IonItem,
    IonLabel,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModForumDiscussionRowComponent {
  readonly item = input.required<AddonModForumDiscussionItem>();
  readonly forum = input.required<AddonModForumRecord>();
  readonly groups = input<CoreGroup[]>();

  protected readonly me = CoreSites.getRequiredCurrentSite().getInfo();

  protected get discussion(): AddonModForumDiscussionRecord | undefined {
    const item = this.item();

    return 'discussion' in item ? item : undefined;
  }

  protected get unsent(): AddonModForumOfflineDiscussionRecord | undefined {
    const item = this.item();

    return 'syncId' in item ? item : undefined;
  }

  /** A forum that is one discussion begins it itself. */
  protected get hasAuthor(): boolean {
    return this.forum().type !== 'single';
  }

  protected get options(): AddonModForumDiscussionOption[] {
    return this.discussion ? getDiscussionOptions(this.forum().id, this.discussion) : [];
  }

  /** The groups for which it is; empty for all participants. */
  protected get groupNames(): string {
    const ids = this.unsent?.groupids ?? [this.discussion?.groupid];

    return (this.groups() ?? [])
      .filter(({ id }) => id && ids.includes(id))
      .map(({ name }) => name)
      .join(', ');
  }
}

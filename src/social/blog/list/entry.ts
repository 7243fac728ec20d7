import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreSites } from '@/services/sites/sites';
import { type CoreItemWithReactions, CoreReactionsComponent } from '@/social/reactions/reactions';
import { CoreCollapsibleItemDirective } from '@/ui/collapsible-item/collapsible-item';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreFilesComponent } from '@/ui/files/files';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreItemStateComponent } from '@/ui/not-sent/item-state';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreDateDayOrTimePipe } from '@/ui/pipes/date-day-or-time';
import { CoreTimeAgoPipe } from '@/ui/pipes/time-ago';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { AddonBlogProvider } from '../blog';
import type { AddonBlogShownEntry } from '../shown-entry';

/** An entry of the blog, with what others say about it. */
@Component({
  selector: 'addon-blog-entry',
  templateUrl: './entry.html',
  styleUrl: './entry.scss',
  imports: [
    CoreCollapsibleItemDirective,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreDateDayOrTimePipe,
    CoreFilesComponent,
    CoreFormatTextComponent,
    CoreLinkDirective,
    CoreItemStateComponent,
    CoreNoticeComponent,
    CoreReactionsComponent,
    CoreTimeAgoPipe,
    CoreUserAvatarComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonBlogEntryComponent {
  readonly entry = input.required<AddonBlogShownEntry>();
  /** Whether the person may write in the blog. */
  readonly canWrite = input.required<boolean>();

  readonly edit = output();
  readonly delete = output();
  readonly restore = output();

  protected readonly component = AddonBlogProvider.COMPONENT;
  protected readonly isOwn = computed(
    () => this.entry().userid === CoreSites.getCurrentSiteUserId(),
  );
  protected readonly problem = computed(() => {
    const { unsent, deletion } = this.entry();

    return deletion?.problem ?? unsent?.problem;
  });
  /** Nothing for an entry that the site doesn't have yet. */
  protected readonly reactions = computed((): CoreItemWithReactions | undefined => {
    const { id, userid, courseid, tags, commentcount } = this.entry();

    return id === undefined
      ? undefined
      : {
          id,
          userId: userid,
          contextLevel: 'user',
          instanceId: userid,
          courseId: courseid || undefined,
          component: AddonBlogProvider.COMPONENT,
          tags,
          commentArea: commentcount === undefined ? undefined : 'format_blog',
          commentCount: commentcount,
        };
  });
}

import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreListPage } from '@/ui/list/list-page';
import { CoreMainMenuUserButtonComponent } from '@/mainmenu/user-menu/user-button';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { listen } from '@/services/events/events';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { deleteItem } from '@/services/sync/item-deletion';
import { showSending } from '@/services/sync/show-sending';
import { escapeMarkup } from '@/services/text/typed-text';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreFabComponent } from '@/ui/fab/fab';
import { CoreListItemsComponent } from '@/ui/list/list-items';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreKeptUntilComponent } from '@/ui/not-sent/kept-until';
import { CoreRefreshMenuComponent } from '@/ui/not-sent/refresh-menu';
import { CoreWaitingTextPipe } from '@/ui/not-sent/waiting-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { AddonBlog } from '../blog';
import { AddonBlogOffline, ENTRY } from '../blog-offline';
import { ADDON_BLOG_ENTRY_UPDATED, AddonBlogSync } from '../blog-sync';
import type { AddonBlogEntriesFilter } from '../blog.contract';
import type { AddonBlogShownEntry } from '../shown-entry';
import { AddonBlogEntriesSource } from './entries-source';
import { AddonBlogEntryComponent } from './entry';

/** What pages are opened with, and how the site calls it. */
const PARAMS: Record<string, keyof AddonBlogEntriesFilter> = {
  userId: 'userid',
  courseId: 'courseid',
  cmId: 'cmid',
  entryId: 'entryid',
  groupId: 'groupid',
  tagId: 'tagid',
};

/** The blog of a site: what people have written, or only what somebody has, or what is about something. */
@Component({
  selector: 'page-addon-blog-index',
  templateUrl: './index-page.html',
  styleUrl: './index-page.scss',
  imports: [
    AddonBlogEntryComponent,
    CoreBackButton,
    CoreFabComponent,
    CoreListItemsComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreMainMenuUserButtonComponent,
    CoreNoticeComponent,
    CoreRefreshMenuComponent,
    CoreKeptUntilComponent,
    CoreWaitingTextPipe,
    IonButtons,
    IonContent,
    IonFabButton,
    IonHeader,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToggle,
    IonToolbar,
    TranslatePipe,
  ],
  // Its list changes in place.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonBlogIndexPage extends CoreListPage<AddonBlogShownEntry, AddonBlogEntriesSource> {
  protected readonly filter: AddonBlogEntriesFilter = Object.fromEntries(
    Object.entries(PARAMS).flatMap(([param, name]) => {
      const id = CoreNavigator.getRouteNumberParam(param);
      return id ? [[name, id]] : [];
    }),
  );
  protected readonly title = Object.keys(this.filter).length
    ? 'addon.blog.blogentries'
    : 'addon.blog.siteblogheading';
  /** Whether people can choose to see only their own. */
  protected readonly canChoose = !this.filter.userid && !this.filter.entryid;

  private readonly siteId = CoreSites.getCurrentSiteId();

  constructor() {
    super();
    listen(ADDON_BLOG_ENTRY_UPDATED, () => void this.loadAgain(), this.siteId);
    void CoreUtils.ignoreErrors(AddonBlogSync.syncEntriesForSite(this.siteId));
    CoreSites.loginNavigationFinished();
  }

  protected get canAdd(): boolean {
    const isOwn = this.filter.userid === CoreSites.getCurrentSiteUserId();

    return this.source.canWrite && (this.canChoose || isOwn);
  }

  protected get hasUnsent(): boolean {
    return !(this.source.work?.isEmpty ?? true);
  }

  override async doRefresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(AddonBlogSync.syncEntriesForSite(this.siteId));
    await super.doRefresh(refresher);
  }

  protected readonly syncNow = async (): Promise<void> => {
    try {
      await AddonBlogSync.syncEntriesForSite(this.siteId, true);
      await super.doRefresh();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.errorsync', true);
    }
  };

  protected async showOnlyMine(onlyMine: boolean): Promise<void> {
    await this.list.choose({ onlyMine });
  }

  // Writing.

  protected async add(): Promise<void> {
    const { courseid: courseId, cmid: cmId } = this.filter;
    await CoreNavigator.navigateToSitePath('blog/edit/0', { params: { courseId, cmId } });
  }

  protected async edit({ slug }: AddonBlogShownEntry): Promise<void> {
    const params = { filters: this.source.shownFilter };
    await CoreNavigator.navigateToSitePath(`blog/edit/${slug}`, { params });
  }

  protected async delete({ slug, subject }: AddonBlogShownEntry): Promise<void> {
    const $a = escapeMarkup(subject);
    const isSure = CoreDomUtils.showDeleteConfirm('addon.blog.blogdeleteconfirm', { $a });
    if (!(await CoreUtils.promiseWorks(isSure))) {
      return;
    }
    const { siteId } = this;
    await deleteItem(
      ENTRY,
      { siteId, id: slug, title: subject },
      (deletion, toSend) => showSending(AddonBlogSync.send(deletion, toSend)),
      (outcome) => AddonBlogSync.hearNews(siteId, outcome),
    );
    await this.loadAgain();
  }

  protected async restore({ id }: AddonBlogShownEntry): Promise<void> {
    await AddonBlogOffline.unmarkEntryAsRemoved(id!, this.siteId);
    await this.loadAgain();
  }

  protected getSource(): AddonBlogEntriesSource {
    return CoreItemsSourcesTracker.getOrCreateSource(AddonBlogEntriesSource, [this.filter]);
  }

  protected override async logView(): Promise<void> {
    const { filter, siteId } = this;
    await CoreUtils.ignoreErrors(AddonBlog.logView(filter, siteId));
    const { userid, courseid, entryid, groupid, tagid, cmid: modid } = filter;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_blog_view_entries',
      name: this.title,
      data: { ...filter, category: 'blog' },
      url: CoreUrl.addParamsToUrl('/blog/index.php', {
        userid,
        courseid,
        entryid,
        groupid,
        tagid,
        modid,
      }),
    });
  }
}

import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  OnDestroy,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreMainMenuUserButtonComponent } from '@/mainmenu/user-menu/user-button';
import { CorePlatform } from '@/platform/platform';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CorePushNotificationsDelegate } from '@/services/delegates/push-notifications-delegate';
import { CoreLocalNotifications } from '@/services/device/local-notifications';
import { CorePushNotifications } from '@/services/device/push-notifications';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { tellReaders } from '@/services/dialogs/read-failure';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CorePagedListManager } from '@/services/lists/paged-list-manager';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { onOneLine } from '@/services/text/one-line';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreCollapsibleFooterDirective } from '@/ui/collapsible/collapsible-footer';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreTimeAgoPipe } from '@/ui/pipes/time-ago';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { AddonNotificationsPictureComponent } from '../picture';
import { READ_CHANGED_EVENT, READ_CRON_EVENT } from '../services/events';
import { AddonNotifications, type AddonNotificationsNotification } from '../services/notifications';
import {
  type AddonNotificationsNotificationsSource,
  getNotificationsSource,
} from '../services/notifications-source';

const { DONT_SHOW_NOTIFICATIONS_PERMISSION_WARNING } = CoreConstants;

/** What the site has told its user, newest first. */
@Component({
  selector: 'page-addon-notifications-list',
  templateUrl: './list-page.html',
  styleUrl: './list-page.scss',
  imports: [
    AddonNotificationsPictureComponent,
    CoreBackButton,
    CoreCollapsibleFooterDirective,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreMainMenuUserButtonComponent,
    CoreNoticeComponent,
    CoreSplitViewComponent,
    CoreTimeAgoPipe,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonRefresher,
    IonRefresherContent,
    IonSpinner,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonNotificationsListPage implements AfterViewInit, OnDestroy {
  notifications?: CorePagedListManager<
    AddonNotificationsNotification,
    AddonNotificationsNotificationsSource
  >;
  fetchMoreNotificationsFailed = false;
  canMarkAllNotificationsAsRead = false;
  loadingMarkAllNotificationsAsRead = false;
  hasNotificationsPermission = true;
  permissionWarningHidden = false;
  /** Why there is nothing to see. */
  errorMessage?: string;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly splitView = viewChild.required(CoreSplitViewComponent);
  private isCurrentView = false;
  private pendingRefresh = false;

  constructor() {
    try {
      this.notifications = new CorePagedListManager(
        getNotificationsSource(),
        AddonNotificationsListPage,
      );
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }

    void this.readPermission();
    CorePlatform.resume.pipe(takeUntilDestroyed()).subscribe(() => this.readPermission());
    CorePushNotificationsDelegate.on('receive')
      .pipe(takeUntilDestroyed())
      .subscribe(({ notif, site }) => {
        if (CoreUtils.isTrueOrOne(notif) && site === this.siteId) {
          this.followSite();
        }
      });
    listen(READ_CRON_EVENT, () => this.followSite(), this.siteId);
    listen(READ_CHANGED_EVENT, ({ id, time }) => this.showRead(id, time), this.siteId);
  }

  async ngAfterViewInit(): Promise<void> {
    if (this.notifications) {
      await this.fetchInitialNotifications();
      await this.notifications.start(this.splitView());
      CoreSites.loginNavigationFinished();
    }
  }

  ionViewDidEnter(): void {
    this.isCurrentView = true;
    if (this.pendingRefresh) {
      void this.refreshNotifications();
    }
  }

  ionViewDidLeave(): void {
    this.isCurrentView = false;
  }

  ngOnDestroy(): void {
    this.notifications?.destroy();
  }

  async refreshNotifications(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(AddonNotifications.invalidateNotificationsList(this.siteId));
    this.pendingRefresh = !(await CoreUtils.promiseWorks(this.fetch(true)));
    await refresher?.complete();
  }

  async fetchMoreNotifications(done: () => void): Promise<void> {
    try {
      await this.fetch(false);
    } catch (error) {
      this.fetchMoreNotificationsFailed = true;
      const text = 'addon.notifications.errorloadmorenotifications';
      void tellReaders(this.element, error, text);
    }
    done();
  }

  async markAllNotificationsAsRead(): Promise<void> {
    this.loadingMarkAllNotificationsAsRead = true;
    try {
      await AddonNotifications.markAllNotificationsAsRead(this.siteId);
    } catch (error) {
      this.loadingMarkAllNotificationsAsRead = false;
      await CoreDomUtils.showErrorModal(error);
      return;
    }
    this.canMarkAllNotificationsAsRead = this.loadingMarkAllNotificationsAsRead = false;
    CoreEvents.trigger(READ_CHANGED_EVENT, { time: CoreTimeUtils.timestamp() }, this.siteId);
    void CoreUtils.ignoreErrors(
      CorePushNotifications.closeShown(this.siteId, ({ notif }) => CoreUtils.isTrueOrOne(notif)),
    );
    await this.refreshNotifications();
  }

  protected async fetchInitialNotifications(): Promise<void> {
    try {
      await this.fetch(true);
    } catch (error) {
      this.notifications?.reset();
      this.errorMessage =
        CoreDomUtils.getErrorMessage(error) ||
        Translate.instant('addon.notifications.errorloadnotifications');
    }
  }

  protected async openSettings(): Promise<void> {
    try {
      await CoreLocalNotifications.openNotificationSettings();
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
    await this.readPermission();
  }

  protected hidePermissionWarning(): void {
    this.permissionWarningHidden = true;
    void CoreConfig.set(DONT_SHOW_NOTIFICATIONS_PERMISSION_WARNING, 1);
  }

  protected labelOf({ subject, timeread }: AddonNotificationsNotification): string {
    const text = onOneLine(subject);

    return timeread
      ? text
      : Translate.instant('addon.notifications.unreadnotification', { $a: text });
  }

  /** Reads the list when something may have come: now, or once somebody looks at it. */
  private followSite(): void {
    if (this.isCurrentView) {
      void this.refreshNotifications();
    } else {
      this.pendingRefresh = true;
    }
  }

  private async fetch(isRefresh: boolean): Promise<void> {
    await (isRefresh ? this.notifications?.reload() : this.notifications?.load());
    this.fetchMoreNotificationsFailed = false;
    this.errorMessage = undefined;
    void this.checkUnread();
  }

  private async checkUnread(): Promise<void> {
    this.loadingMarkAllNotificationsAsRead = true;
    const unread = await CoreUtils.ignoreErrors(
      AddonNotifications.getUnreadNotificationsCount(undefined, this.siteId),
    );
    this.canMarkAllNotificationsAsRead = !!unread?.count;
    this.loadingMarkAllNotificationsAsRead = false;
  }

  private showRead(id: number | undefined, time: number): void {
    const notification = this.notifications?.items.find((item) => item.id === id);
    if (notification) {
      Object.assign(notification, { read: true, timeread: time });
    }
    if (id) {
      void this.checkUnread();
    }
  }

  private async readPermission(): Promise<void> {
    const isHidden = await CoreConfig.get(DONT_SHOW_NOTIFICATIONS_PERMISSION_WARNING, 0);
    this.permissionWarningHidden = !!isHidden;
    this.hasNotificationsPermission = await CoreLocalNotifications.hasNotificationsPermission();
  }
}

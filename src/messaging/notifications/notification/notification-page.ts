import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  OnDestroy,
  OnInit,
} from '@angular/core';
import type { ActivatedRouteSnapshot } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import type { CoreContentLinksActionData } from '@/services/delegates/links/link-handler';
import type { CorePushNotificationsNotificationData } from '@/services/delegates/push-notifications-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreSwipeItemsNavigator } from '@/services/lists/swipe-items-navigator';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreCollapsibleFooterDirective } from '@/ui/collapsible/collapsible-footer';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreCreateLinksPipe } from '@/ui/pipes/create-links';
import { CoreTimeAgoPipe } from '@/ui/pipes/time-ago';
import { CoreSwipeNavigationDirective } from '@/ui/swipe-navigation/swipe-navigation';
import { AddonNotificationsPictureComponent } from '../picture';
import { AddonNotifications, type AddonNotificationsNotification } from '../services/notifications';
import { AddonNotificationsHelper } from '../services/notifications-helper';
import {
  type AddonNotificationsNotificationsSource,
  getNotificationsSource,
} from '../services/notifications-source';
import { getActionsOf } from './actions';

/** Leads from a notification to its neighbours in the list. */
class AddonNotificationSwipeItemsManager extends CoreSwipeItemsNavigator<
  AddonNotificationsNotification,
  AddonNotificationsNotificationsSource
> {
  protected override getSelectedItemPathFromRoute({ params }: ActivatedRouteSnapshot) {
    return params['id'];
  }
}

/** One notification in full, with what can be done about it. */
@Component({
  selector: 'page-addon-notifications-notification',
  templateUrl: './notification-page.html',
  styleUrl: './notification-page.scss',
  imports: [
    AddonNotificationsPictureComponent,
    CoreBackButton,
    CoreCollapsibleFooterDirective,
    CoreCreateLinksPipe,
    CoreFormatTextComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreSwipeNavigationDirective,
    CoreTimeAgoPipe,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonNotificationsNotificationPage implements OnInit, OnDestroy {
  notification?: AddonNotificationsNotification;
  /** Only when it was opened from the list. */
  notifications?: AddonNotificationSwipeItemsManager;
  actions: CoreContentLinksActionData[] = [];
  loaded = false;
  /** Why the notification can't be shown (yet). */
  errorMessage = '';

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly id = CoreNavigator.getRouteNumberParam('id');
  private readonly passed = CoreNavigator.getRouteParam<
    AddonNotificationsNotification | CorePushNotificationsNotificationData
  >('notification');

  constructor() {
    if (this.id && this.siteId) {
      this.notifications = new AddonNotificationSwipeItemsManager(getNotificationsSource());
    }
  }

  async ngOnInit(): Promise<void> {
    await this.load();
  }

  ngOnDestroy(): void {
    this.notifications?.destroy();
  }

  async load(): Promise<void> {
    this.loaded = false;
    this.errorMessage = '';
    try {
      const found = (await this.findInList()) ?? this.passed;
      if (!found) {
        await CoreNavigator.untilInSight(this.element);
        const text = Translate.instant('addon.notifications.notificationnotfound');
        void CoreDomUtils.showErrorModal(new CoreError(text));
        await CoreNavigator.back();
        return;
      }
      this.notification =
        'subject' in found ? found : await AddonNotifications.convertPushToMessage(found);
      this.actions = await getActionsOf(this.notification, this.siteId);
      void AddonNotificationsHelper.markNotificationAsRead(found, this.siteId);
      void this.notifications?.start();
      this.logView(found.id);
    } catch (error) {
      this.errorMessage = CoreDomUtils.getErrorMessage(error) || Translate.instant('core.error');
    }
    this.loaded = true;
  }

  protected async run(action: CoreContentLinksActionData): Promise<void> {
    await CoreDomUtils.leadOn(async () => action.action());
  }

  /** The list may not be there yet, as after a reload, and the notification may stand far down. */
  private async findInList(): Promise<AddonNotificationsNotification | undefined> {
    const search = this.notifications?.getSource().find(this.id!);

    return this.passed && search ? CoreUtils.ignoreErrors(search) : search;
  }

  private logView(id?: number): void {
    if (id) {
      void CoreAnalytics.logEvent({
        type: CoreAnalyticsEventType.VIEW_ITEM,
        ws: 'core_message_get_messages',
        name: Translate.instant('addon.notifications.notifications'),
        data: { id, category: 'notifications' },
        url: `/message/output/popup/notifications.php?notificationid=${id}&offset=0`,
      });
    }
  }
}

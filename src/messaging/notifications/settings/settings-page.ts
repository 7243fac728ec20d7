import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, OnDestroy, OnInit, signal } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonNote } from '@ionic/angular/ion-note';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import {
  AddonMessageOutputDelegate,
  type AddonMessageOutputHandlerData,
} from '@/services/delegates/message-output-delegate';
import { CoreLocalNotifications } from '@/services/device/local-notifications';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreComboboxComponent } from '@/ui/form-controls/combobox';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import type {
  AddonNotificationsLoginState,
  AddonNotificationsPreferenceProcessor,
} from '../notifications.contract';
import { saveWays, switchAll } from '../../saved-preferences';
import { SettingChanges } from '../../setting-changes';
import { AddonNotifications } from '../services/notifications';
import {
  AddonNotificationsHelper,
  type AddonNotificationsPreferenceKind,
  type AddonNotificationsPreferences,
} from '../services/notifications-helper';

/** For what a switch stands: older sites have one for people who are signed in there, and one for the others. */
type State = 'enabled' | AddonNotificationsLoginState;

/** Several changes in a row are followed by one look at what the site has made of them. */
const READ_AGAIN_AFTER = 5000;

/** Which notifications reach the user, and how. */
@Component({
  selector: 'page-addon-notifications-settings',
  templateUrl: './settings-page.html',
  styleUrls: ['./settings-page.scss', '../../setting-changes.scss'],
  imports: [
    CoreBackButton,
    CoreComboboxComponent,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreNoticeComponent,
    IonButtons,
    IonContent,
    IonHeader,
    IonItem,
    IonLabel,
    IonNote,
    IonRefresher,
    IonRefresherContent,
    IonSelectOption,
    IonSpinner,
    IonTitle,
    IonToggle,
    IonToolbar,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonNotificationsSettingsPage implements OnInit, OnDestroy {
  private readonly site = CoreSites.getRequiredCurrentSite();
  protected readonly states: State[] = this.site.isVersionGreaterEqualThan('4.0')
    ? ['enabled']
    : ['loggedin', 'loggedoff'];
  protected readonly isByState = this.states.length > 1;
  protected readonly canChangeSound = CoreLocalNotifications.canDisableSound();

  protected readonly currentProcessorName = signal('airnotifier');
  protected readonly preferences = signal<AddonNotificationsPreferences | undefined>(undefined);
  /** Those that the processor shown can bring. */
  protected readonly components = signal<AddonNotificationsPreferences['components']>([]);
  protected readonly processorHandlers = signal<AddonMessageOutputHandlerData[]>([]);
  protected readonly enableAll = signal(true);
  protected readonly notificationSound = signal(true);
  /** Why the user may not see them. */
  protected readonly warningMessage = signal<string | undefined>(undefined);
  protected readonly preferencesLoaded = signal(false);
  /** Why there is nothing to choose. */
  protected readonly errorMessage = signal<string | undefined>(undefined);
  /** The switches whose change is on its way. */
  private readonly updating = signal<ReadonlySet<string>>(new Set());
  private readonly changes = new SettingChanges();
  private updateTimeout?: ReturnType<typeof setTimeout>;
  private isViewLogged = false;

  async ngOnInit(): Promise<void> {
    void this.fetchPreferences();
    if (this.canChangeSound) {
      const key = CoreConstants.SETTINGS_NOTIFICATION_SOUND;
      this.notificationSound.set(!!(await CoreConfig.get(key, true)));
    }
  }

  ngOnDestroy(): void {
    if (this.updateTimeout) {
      clearTimeout(this.updateTimeout);
      void this.updatePreferences();
    }
  }

  protected async refreshPreferences(refresher?: HTMLIonRefresherElement): Promise<void> {
    const { id } = this.site;
    await CoreUtils.ignoreErrors(AddonNotifications.invalidateNotificationPreferences(id));
    await this.fetchPreferences();
    await refresher?.complete();
  }

  protected changeProcessor(name: unknown): void {
    this.loadProcessor(this.preferences()?.processors.find((processor) => processor.name === name));
  }

  protected async openExtraPreferences(handler: AddonMessageOutputHandlerData): Promise<void> {
    await CoreNavigator.navigateToSitePath(handler.page, { params: handler.pageParams });
  }

  /** What a switch shows; nothing where the site has no setting. */
  protected settingOf(notification: AddonNotificationsPreferenceKind, state: State) {
    const processor = notification.processorsByName[this.currentProcessorName()];
    const hasSetting = state === 'enabled' || processor[state];

    return hasSetting && { isOn: isOn(processor, state), isLocked: processor.locked };
  }

  protected isUpdating(notification: AddonNotificationsPreferenceKind, state: State): boolean {
    return this.updating().has(this.keyOf(notification, state));
  }

  protected async changePreference(
    notification: AddonNotificationsPreferenceKind,
    state: State,
    checked: boolean,
  ): Promise<void> {
    const { preferencekey, processors, processorsByName } = notification;
    const processor = processorsByName[this.currentProcessorName()];
    if (isOn(processor, state) === checked) {
      return;
    }

    const key = this.keyOf(notification, state);
    this.set(processor, state, checked);
    this.updating.update((keys) => new Set([...keys, key]));
    try {
      const names = processors.filter((other) => isOn(other, state)).map(({ name }) => name);
      const ending = state === 'enabled' ? state : processor[state]!.name;
      const name = `${preferencekey}_${ending}`;
      await this.save(saveWays(this.site, name, names.join() || 'none'));
    } catch (error) {
      this.set(processor, state, !checked);
      void CoreDomUtils.showErrorModal(error);
    }
    this.updating.update((keys) => new Set([...keys].filter((other) => other !== key)));
  }

  /** Switches all notifications of the user on or off. */
  protected async changeAll(enable: boolean): Promise<void> {
    if (enable === this.enableAll()) {
      return;
    }
    this.enableAll.set(enable);
    const loading = await CoreLoadings.show('core.sending', true);
    try {
      await this.save(switchAll(this.site, enable));
    } catch (error) {
      this.enableAll.set(!enable);
      void CoreDomUtils.showErrorModal(error);
    } finally {
      await loading.dismiss();
    }
  }

  protected async changeNotificationSound(enabled: boolean): Promise<void> {
    this.notificationSound.set(enabled);
    await CoreUtils.ignoreErrors(
      CoreConfig.set(CoreConstants.SETTINGS_NOTIFICATION_SOUND, enabled ? 1 : 0),
    );
    CoreEvents.trigger(CoreEvents.NOTIFICATION_SOUND_CHANGED, { enabled }, this.site.id);
    void CoreLocalNotifications.rescheduleAll();
  }

  private async save(change: Promise<void>): Promise<void> {
    try {
      await this.changes.save(change);
    } catch (error) {
      // The site may have taken it all the same.
      void this.refreshPreferences();
      throw error;
    }
    this.updatePreferencesAfterDelay();
  }

  private async fetchPreferences(): Promise<void> {
    const siteId = this.site.id;
    try {
      const preferences = AddonNotificationsHelper.formatPreferences(
        await this.changes.read(
          () => AddonNotifications.getNotificationPreferences({ siteId }),
          () => AddonNotifications.invalidateNotificationPreferences(siteId),
        ),
      );
      this.warningMessage.set(undefined);
      this.errorMessage.set(undefined);
      const { processors, disableall } = preferences;
      const processor =
        processors.find(({ name }) => name === this.currentProcessorName()) ?? processors[0];
      if (!processor) {
        throw new CoreError(Translate.instant('addon.notifications.errornoprocessor'));
      }
      this.enableAll.set(!disableall);
      this.preferences.set(preferences);
      this.loadProcessor(processor);
      this.logView();
    } catch (error) {
      if ((error as { errorcode?: string }).errorcode === 'nopermissions') {
        this.warningMessage.set(CoreErrorHelper.getErrorMessageFromError(error));
      } else if (this.preferences()) {
        void CoreDomUtils.showErrorModal(error);
      } else {
        this.errorMessage.set(
          CoreDomUtils.getErrorMessage(error) || Translate.instant('core.error'),
        );
      }
    }
    this.preferencesLoaded.set(true);
  }

  private loadProcessor(processor?: AddonNotificationsPreferences['processors'][number]): void {
    if (!processor) {
      return;
    }
    const { name, hassettings, supported } = processor;
    this.currentProcessorName.set(name);
    this.components.set(
      AddonNotificationsHelper.getProcessorComponents(name, this.preferences()?.components ?? []),
    );
    const page =
      hassettings && supported ? AddonMessageOutputDelegate.getDisplayData(processor) : undefined;
    this.processorHandlers.set(page ? [page] : []);
  }

  private updatePreferencesAfterDelay(): void {
    clearTimeout(this.updateTimeout);
    this.updateTimeout = setTimeout(() => this.updatePreferences(), READ_AGAIN_AFTER);
  }

  /** The next who asks gets what was changed. The screen shows it already. */
  private async updatePreferences(): Promise<void> {
    this.updateTimeout = undefined;
    const siteId = this.site.id;
    await CoreUtils.ignoreErrors(AddonNotifications.invalidateNotificationPreferences(siteId));
    await CoreUtils.ignoreErrors(AddonNotifications.getNotificationPreferences({ siteId }));
  }

  private keyOf({ preferencekey }: AddonNotificationsPreferenceKind, state: State): string {
    return `${this.currentProcessorName()} ${preferencekey} ${state}`;
  }

  private set(
    processor: AddonNotificationsPreferenceProcessor,
    state: State,
    checked: boolean,
  ): void {
    if (state === 'enabled') {
      processor.enabled = checked;
    } else {
      processor[state]!.checked = checked;
    }
    this.preferences.update((preferences) => preferences && { ...preferences });
  }

  private logView(): void {
    if (!this.isViewLogged) {
      this.isViewLogged = true;
      void CoreAnalytics.logEvent({
        type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
        ws: 'core_message_get_user_notification_preferences',
        name: Translate.instant('addon.notifications.notificationpreferences'),
        data: { category: 'notifications' },
        url: '/message/notificationpreferences.php',
      });
    }
  }
}

const isOn = (processor: AddonNotificationsPreferenceProcessor, state: State): boolean =>
  state === 'enabled' ? processor.enabled : !!processor[state]?.checked;

import { ChangeDetectionStrategy, Component, OnDestroy, OnInit, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonNote } from '@ionic/angular/ion-note';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';

import { CorePlatform } from '@/platform/platform';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { savePrivacy, saveWays } from '../../saved-preferences';
import { SettingChanges } from '../../setting-changes';
import type {
  AddonMessagesPreferenceNotification,
  AddonMessagesPreferenceProcessor,
  AddonMessagesPreferences,
} from '../messages.contract';
import { AddonMessages, AddonMessagesProvider } from '../services/messages';

type LoginState = 'loggedin' | 'loggedoff';

const {
  MESSAGE_PRIVACY_COURSEMEMBER,
  MESSAGE_PRIVACY_ONLYCONTACTS,
  MESSAGE_PRIVACY_SITE,
  NOTIFICATION_PREFERENCES_KEY,
} = AddonMessagesProvider;
/** Several changes in a row are followed by one look at what the site has made of them. */
const READ_AGAIN_AFTER = 5000;

/** Who may write to the user, how they hear of it, and how they send. */
@Component({
  selector: 'page-addon-messages-settings',
  templateUrl: './settings-page.html',
  styleUrl: '../../setting-changes.scss',
  styles: `
    section {
      margin-block: var(--space-4);
    }
    core-notice {
      margin-inline: var(--space-4);
    }
    h2,
    h3 {
      margin: var(--space-4) var(--space-4) var(--space-1);
      color: var(--text-quiet);
      font-size: var(--text-small);
    }
    h3 {
      color: var(--text-color);
    }
  `,
  imports: [
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreNoticeComponent,
    CorePageHeaderComponent,
    IonContent,
    IonItem,
    IonLabel,
    IonNote,
    IonRadio,
    IonRadioGroup,
    IonRefresher,
    IonRefresherContent,
    IonSpinner,
    IonToggle,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonMessagesSettingsPage implements OnInit, OnDestroy {
  private readonly site = CoreSites.getRequiredCurrentSite();
  /** Older sites only ask whether others than contacts are kept away. */
  protected readonly advancedContactable = this.site.isVersionGreaterEqualThan('3.6');
  protected readonly groupMessagingEnabled = AddonMessages.isGroupMessagingEnabled(this.site);
  private readonly loggedInOffLegacyMode = !this.site.isVersionGreaterEqualThan('4.0');
  protected readonly privacyChoices = [
    {
      value: MESSAGE_PRIVACY_ONLYCONTACTS,
      label: 'addon.messages.contactableprivacy_onlycontacts',
    },
    {
      value: MESSAGE_PRIVACY_COURSEMEMBER,
      label: 'addon.messages.contactableprivacy_coursemember',
    },
    ...(this.site.canUseAdvancedFeature('messagingallusers')
      ? [{ value: MESSAGE_PRIVACY_SITE, label: 'addon.messages.contactableprivacy_site' }]
      : []),
  ];
  protected readonly states: LoginState[] = ['loggedin', 'loggedoff'];

  protected readonly sendOnEnter = signal(!CorePlatform.isMobile());
  protected readonly preferences = signal<AddonMessagesPreferences | undefined>(undefined);
  protected readonly preferencesLoaded = signal(false);
  /** Why the user may not see them. */
  protected readonly warningMessage = signal<string | undefined>(undefined);
  /** Why there is nothing to set yet. */
  protected readonly errorMessage = signal<string | undefined>(undefined);
  protected readonly contactablePrivacy = signal<number | boolean | undefined>(undefined);
  /** What the site has stored. */
  private previousContactableValue?: number | boolean;
  /** The controls whose change is on its way. */
  private readonly updating = signal<ReadonlySet<string>>(new Set());
  private readonly changes = new SettingChanges();
  private updateTimeout?: ReturnType<typeof setTimeout>;

  async ngOnInit(): Promise<void> {
    void this.fetchPreferences();
    const key = CoreConstants.SETTINGS_SEND_ON_ENTER;
    this.sendOnEnter.set(!!(await CoreConfig.get(key, this.sendOnEnter())));
  }

  ngOnDestroy(): void {
    if (this.updateTimeout) {
      void this.updatePreferences();
    }
  }

  protected sendOnEnterChanged(sendOnEnter: boolean): void {
    this.sendOnEnter.set(sendOnEnter);
    void CoreConfig.set(CoreConstants.SETTINGS_SEND_ON_ENTER, sendOnEnter ? 1 : 0);
    CoreEvents.trigger(CoreEvents.SEND_ON_ENTER_CHANGED, { sendOnEnter }, this.site.id);
  }

  protected async refreshPreferences(refresher: HTMLIonRefresherElement): Promise<void> {
    await this.updatePreferences();
    await refresher.complete();
  }

  protected async saveContactablePrivacy(value: number | boolean): Promise<void> {
    this.contactablePrivacy.set(value);
    if (Number(value) === Number(this.previousContactableValue)) {
      return;
    }
    const loading = await CoreLoadings.show('core.sending', true);
    try {
      await this.save(savePrivacy(this.site, Number(value)));
      this.previousContactableValue = value;
    } catch (error) {
      this.contactablePrivacy.set(this.previousContactableValue);
      void CoreDomUtils.showErrorModal(error);
    } finally {
      await loading.dismiss();
    }
  }

  /** Switches one way of telling the user on or off. */
  protected async changePreference(
    notification: AddonMessagesPreferenceNotification,
    processor: AddonMessagesPreferenceProcessor,
    isOn: boolean,
  ): Promise<void> {
    const { preferencekey, processors } = notification;
    const endings = this.loggedInOffLegacyMode ? ['_loggedin', '_loggedoff'] : ['_enabled'];
    await this.change(processor, 'enabled', isOn, keyOf(notification), async () => {
      const value = namesOf(processors.filter(({ enabled }) => enabled)) || 'none';
      await Promise.all(
        endings.map((ending) => this.save(saveWays(this.site, preferencekey + ending, value))),
      );
    });
  }

  /** The same for when the user is signed in on the site, or isn't. */
  protected async changePreferenceLegacy(
    notification: AddonMessagesPreferenceNotification,
    processor: AddonMessagesPreferenceProcessor,
    state: LoginState,
    isOn: boolean,
  ): Promise<void> {
    const { preferencekey, processors } = notification;
    await this.change(processor[state], 'checked', isOn, keyOf(notification, state), async () => {
      const value = namesOf(processors.filter((other) => other[state].checked));
      const preference = `${preferencekey}_${processor[state].name}`;
      await this.save(saveWays(this.site, preference, value));
    });
  }

  protected isUpdating(
    notification: AddonMessagesPreferenceNotification,
    state?: LoginState,
  ): boolean {
    return this.updating().has(keyOf(notification, state));
  }

  /** Shows a switch as the user left it, and moves it back when that can't be saved. */
  private async change<Field extends string>(
    record: Record<Field, unknown>,
    field: Field,
    isOn: boolean,
    key: string,
    save: () => Promise<void>,
  ): Promise<void> {
    if (record[field] === isOn) {
      return;
    }
    this.set(record, field, isOn);
    this.updating.update((keys) => new Set([...keys, key]));
    try {
      await save();
    } catch (error) {
      this.set(record, field, !isOn);
      void CoreDomUtils.showErrorModal(error);
    }
    this.updating.update((keys) => new Set([...keys].filter((other) => other !== key)));
  }

  private set<Field extends string>(
    record: Record<Field, unknown>,
    field: Field,
    isOn: boolean,
  ): void {
    record[field] = isOn;
    this.preferences.update((preferences) => preferences && { ...preferences });
  }

  private async save(change: Promise<void>): Promise<void> {
    try {
      await this.changes.save(change);
    } catch (error) {
      // The site may have taken it all the same.
      void this.updatePreferences();
      throw error;
    }
    clearTimeout(this.updateTimeout);
    this.updateTimeout = setTimeout(() => this.updatePreferences(), READ_AGAIN_AFTER);
  }

  private async updatePreferences(): Promise<void> {
    clearTimeout(this.updateTimeout);
    this.updateTimeout = undefined;
    await CoreUtils.ignoreErrors(AddonMessages.invalidateMessagePreferences(this.site.id));
    await this.fetchPreferences();
  }

  protected async fetchPreferences(): Promise<void> {
    const { id } = this.site;
    try {
      const preferences = await this.changes.read(
        () => AddonMessages.getMessagePreferences(id),
        () => AddonMessages.invalidateMessagePreferences(id),
      );
      if (this.groupMessagingEnabled) {
        this.keepMessageNotifications(preferences);
      }
      this.preferences.set(preferences);
      this.previousContactableValue = preferences.blocknoncontacts;
      this.contactablePrivacy.set(preferences.blocknoncontacts);
      this.warningMessage.set(undefined);
    } catch (error) {
      if ((error as { errorcode?: string }).errorcode === 'nopermissions') {
        this.warningMessage.set(CoreErrorHelper.getErrorMessageFromError(error));
      } else if (this.preferences()) {
        void CoreDomUtils.showErrorModal(error);
      } else {
        this.errorMessage.set(CoreErrorHelper.getErrorMessageFromError(error));
      }
    }
    this.preferencesLoaded.set(true);
  }

  private keepMessageNotifications({ components }: AddonMessagesPreferences): void {
    for (const component of components) {
      component.notifications = component.notifications.filter(
        ({ preferencekey }) => preferencekey === NOTIFICATION_PREFERENCES_KEY,
      );
      if (this.loggedInOffLegacyMode) {
        for (const processor of component.notifications.flatMap(({ processors }) => processors)) {
          processor.enabled = processor.loggedin.checked || processor.loggedoff.checked;
        }
      }
    }
  }
}

const keyOf = (
  { preferencekey }: AddonMessagesPreferenceNotification,
  state: LoginState | 'enabled' = 'enabled',
) => `${preferencekey} ${state}`;
const namesOf = (processors: AddonMessagesPreferenceProcessor[]) =>
  processors.map(({ name }) => name).join();

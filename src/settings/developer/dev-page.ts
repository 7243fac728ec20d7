import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import type { IonToggleCustomEvent, ToggleChangeEventDetail } from '@ionic/core';
import { TranslatePipe } from '@ngx-translate/core';

import {
  ALWAYS_SHOW_LOGIN_FORM,
  ALWAYS_SHOW_LOGIN_FORM_CHANGED,
  ONBOARDING_DONE,
  QRCODE_INFO_DONE,
} from '@/login/constants';
import { CorePlatform } from '@/platform/platform';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreSitePluginsState } from '@/services/delegates/site-plugins';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreEvents } from '@/services/events/events';
import { CoreFile } from '@/services/files/file';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreTours } from '@/ui/tours/tours';
import { CoreSettingsHelper } from '../settings-helper';

const SAFE_AREA_CLASS = 'force-safe-area-margins';

type ToggleEvent = IonToggleCustomEvent<ToggleChangeEventDetail>;

/** For those who make the app, or look for what is wrong with it. Its texts are English everywhere. */
@Component({
  selector: 'page-core-app-settings-dev',
  templateUrl: './dev-page.html',
  imports: [
    CoreBackButton,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonTitle,
    IonToggle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSettingsDevPage implements OnInit {
  readonly siteId = CoreSites.getCurrentSiteId();
  readonly stagingSitesCount = CoreConstants.CONFIG.sites.filter(({ staging }) => staging).length;
  readonly userToursEnabled = !CoreTours.isDisabled();

  direction = CorePlatform.isRTL ? 'rtl' : 'ltr';
  forceSafeAreaMargins = document.documentElement.classList.contains(SAFE_AREA_CLASS);
  enableStagingSites?: boolean;
  alwaysShowLoginForm = false;
  remoteStyles = areOn(this.siteStyles);
  disabledFeatures: string[] = [];

  async ngOnInit(): Promise<void> {
    this.alwaysShowLoginForm = !!(await CoreConfig.get(ALWAYS_SHOW_LOGIN_FORM, 0));
    if (this.stagingSitesCount) {
      this.enableStagingSites = await CoreSettingsHelper.hasEnabledStagingSites();
    }
    const site = CoreSites.getCurrentSite();
    const config = site && (await CoreUtils.ignoreErrors(site.getPublicConfig()));
    this.disabledFeatures = (config?.tool_mobile_disabledfeatures ?? '')
      .split(',')
      .filter((name) => name.trim());
  }

  get siteStyles(): HTMLStyleElement[] {
    return styleSheets().filter(({ id }) => id.endsWith(`-${this.siteId}`));
  }

  get pluginSheets(): HTMLStyleElement[] {
    return styleSheets().filter(({ id }) => id.startsWith('siteplugin-'));
  }

  get pluginStyles(): boolean {
    return areOn(this.pluginSheets);
  }

  get sitePlugins(): { addon: string; component: string; version: string }[] {
    return CoreSitePluginsState.plugins().map(({ addon, component, version }) => ({
      addon,
      component,
      version,
    }));
  }

  RTLChanged({ detail }: ToggleEvent): void {
    this.direction = detail.checked ? 'rtl' : 'ltr';
    document.documentElement.dir = this.direction;
  }

  safeAreaChanged({ detail }: ToggleEvent): void {
    this.forceSafeAreaMargins = detail.checked;
    document.documentElement.classList.toggle(SAFE_AREA_CLASS, detail.checked);
  }

  async setEnabledStagingSites({ detail, target }: ToggleEvent): Promise<void> {
    if (detail.checked === this.enableStagingSites) {
      return;
    }
    try {
      await CoreSettingsHelper.setEnabledStagingSites(detail.checked);
      this.enableStagingSites = detail.checked;
    } catch (error) {
      target.checked = !detail.checked;
      await CoreDomUtils.showErrorModal(error);
    }
  }

  async alwaysShowLoginFormChanged({ detail }: ToggleEvent): Promise<void> {
    const value = (this.alwaysShowLoginForm = detail.checked);
    await CoreConfig.set(ALWAYS_SHOW_LOGIN_FORM, value ? 1 : 0);
    CoreEvents.trigger(ALWAYS_SHOW_LOGIN_FORM_CHANGED, { value });
  }

  remoteStylesChanged({ detail }: ToggleEvent): void {
    this.remoteStyles = detail.checked;
    switchSheets(this.siteStyles, detail.checked);
  }

  pluginStylesChanged({ detail }: ToggleEvent): void {
    switchSheets(this.pluginSheets, detail.checked);
  }

  async resetUserTours(): Promise<void> {
    await CoreTours.resetTours();
    await CoreConfig.delete(ONBOARDING_DONE);
    await CoreConfig.delete(QRCODE_INFO_DONE);
    await CoreToasts.show({ message: 'User tours have been reseted' });
  }

  async invalidateCaches(): Promise<void> {
    await CoreDomUtils.showOperationModals('Invalidating caches', false, async () => {
      const sites = await CoreSites.getSitesInstances();
      await Promise.all(sites.map((site) => site.invalidateWsCache()));
      await CoreToasts.show({ message: 'Caches invalidated' });
    });
  }

  async clearFileStorage(): Promise<void> {
    await CoreFile.clearDeletedSitesFolder(await CoreSites.getSitesIds());
    await CoreFile.clearTmpFolder();
    await CoreToasts.show({ message: 'File storage cleared' });
  }

  openErrorLog(): void {
    void CoreNavigator.navigate('error-log');
  }

  async copyInfo(): Promise<void> {
    const { disabledFeatures, sitePlugins } = this;
    await CoreText.copyToClipboard(JSON.stringify({ disabledFeatures, sitePlugins }));
  }
}

const styleSheets = () =>
  [...document.head.querySelectorAll('style')].filter(({ textContent }) => !!textContent);

const areOn = (sheets: HTMLStyleElement[]) => sheets.every(({ media }) => media !== 'disabled');

function switchSheets(sheets: HTMLStyleElement[], isOn: boolean): void {
  for (const sheet of sheets) {
    if (isOn) {
      sheet.removeAttribute('media');
    } else {
      sheet.media = 'disabled';
    }
  }
}

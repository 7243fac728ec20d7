/*
 * Holds the app-wide preferences in plain fields and passes changes on to the services that apply
 * and store them. The fields start with defaults, and ngOnInit replaces them with the stored
 * values, one read after another. From then on the change handlers copy the new value from the
 * event into the field, apply it where it has an immediate effect and store it under its key in
 * CoreConfig. Switches are stored as 1 or 0 and become booleans again when read. The analytics
 * switch goes the other way round: its field changes only after the service and the storage have
 * accepted the choice.
 */
import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import type { IonToggleCustomEvent, ToggleChangeEventDetail } from '@ionic/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNativePlugins } from '@/platform/native-plugins';
import { CorePlatform } from '@/platform/platform';
import { CoreAnalytics } from '@/services/analytics/analytics';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreIframeUtils } from '@/services/device/iframe-utils';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLang } from '@/services/lang/lang';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreSettingsHelper } from '../settings-helper';
import { changeLanguage } from './change-language';

/**
 * The size at 100 percent, from which the sample size of each zoom level is worked out. A level of
 * 110 percent gives 16 * 110 / 100 = 17.6, rounded to 18.
 */
const NORMAL_SIZE = 16;

/** Language, look and behaviour of the whole app. Each choice holds at once. */
@Component({
  selector: 'page-core-app-settings-general',
  templateUrl: './general-page.html',
  styleUrl: './general-page.scss',
  imports: [
    CorePageHeaderComponent,
    IonButton,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    IonSegment,
    IonSegmentButton,
    IonSelect,
    IonSelectOption,
    IonToggle,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSettingsGeneralPage implements OnInit {
  /**
   * The configuration maps codes to names. The list is sorted by name, with localeCompare, so that
   * accented letters don't end up behind z.
   */
  readonly languages = Object.entries(CoreConstants.CONFIG.languages)
    .map(([code, name]) => ({ code, name }))
    .sort((a, b) => a.name.localeCompare(b.name));
  /**
   * Filled by ngOnInit. After a change it holds what changeLanguage resolves to, which may differ
   * from what was picked.
   */
  selectedLanguage = '';
  /** They open below what was chosen. */
  protected readonly listOptions = { alignment: 'end', arrow: false, size: 'auto' };

  /** The sizes, each with a letter that shows it. */
  readonly zoomOptions = Object.entries(CoreConstants.CONFIG.zoomlevels).map(
    ([level, percent]) => ({ level, percent, size: Math.round((NORMAL_SIZE * percent) / 100) }),
  );
  /**
   * A key of the configured zoom levels, as a string because Object.entries gives string keys. The
   * default stands until the helper has returned the current level.
   */
  selectedZoomLevel = 'none';

  /** Empty where the configuration knows one only. */
  colorSchemes: string[] = [];
  /**
   * Keeps this default when the configuration forces a scheme or the site disables the choice,
   * because the stored value isn't read then.
   */
  selectedScheme = 'light';
  /**
   * Set by readColorScheme. It stays false when the configuration forces a scheme, since that
   * method returns before asking the site.
   */
  colorSchemeDisabled = false;
  readonly isAndroid = CorePlatform.isAndroid();

  /**
   * Starts with the same value as the fallback in ngOnInit, so the switch doesn't jump for people
   * who never touched it.
   */
  richTextEditor = true;
  readonly iosCookiesHelp = CoreIframeUtils.shouldDisplayHelp();
  debugDisplay = false;
  /**
   * The last value that ngOnInit reads, so by the time it turns true analyticsEnabled already has
   * the stored choice.
   */
  analyticsAvailable = false;
  analyticsEnabled = false;

  /**
   * The reads run in sequence. If one of them rejects, those after it don't happen and their
   * fields keep the defaults.
   */
  async ngOnInit(): Promise<void> {
    this.selectedLanguage = await CoreLang.getCurrentLanguage();
    await this.readColorScheme();
    this.selectedZoomLevel = await CoreSettingsHelper.getZoomLevel();

    const { SETTINGS_RICH_TEXT_EDITOR, SETTINGS_DEBUG_DISPLAY, SETTINGS_ANALYTICS_ENABLED } =
      CoreConstants;
    // The second argument is the value for a setting that was never stored. The double negation
    // turns a stored 1 or 0 into true or false.
    this.richTextEditor = !!(await CoreConfig.get(SETTINGS_RICH_TEXT_EDITOR, true));
    this.debugDisplay = !!(await CoreConfig.get(SETTINGS_DEBUG_DISPLAY, false));
    this.analyticsEnabled = !!(await CoreConfig.get(SETTINGS_ANALYTICS_ENABLED, true));
    this.analyticsAvailable = await CoreAnalytics.isAnalyticsAvailable();
  }

  async languageChanged(event: CustomEvent<{ value: string }>): Promise<void> {
    event.stopPropagation();
    // Takes the pick at once, then waits for changeLanguage and adopts its result, so the field
    // ends with the language that it reports.
    this.selectedLanguage = event.detail.value;
    this.selectedLanguage = await changeLanguage(this.selectedLanguage);
  }

  zoomLevelChanged(event: CustomEvent<{ value?: string | number }>): void {
    event.stopPropagation();
    // The event may carry a number, while the keys of zoomOptions are strings: 110 has to become
    // '110' to match its level.
    this.selectedZoomLevel = String(event.detail.value);
    // Applied before it is stored, and the storing isn't awaited, so the new size shows without
    // waiting for the storage.
    CoreSettingsHelper.applyZoomLevel(this.selectedZoomLevel);
    void CoreConfig.set(CoreConstants.SETTINGS_ZOOM_LEVEL, this.selectedZoomLevel);
  }

  colorSchemeChanged(event: CustomEvent<{ value: string }>): void {
    event.stopPropagation();
    this.selectedScheme = event.detail.value;
    // As with the zoom, the look changes first and the choice is stored in the background under
    // the key that readColorScheme reads.
    CoreSettingsHelper.setColorScheme(this.selectedScheme);
    void CoreConfig.set(CoreConstants.SETTINGS_COLOR_SCHEME, this.selectedScheme);
  }

  richTextEditorChanged(event: CustomEvent<{ checked: boolean }>): void {
    event.stopPropagation();
    this.richTextEditor = event.detail.checked;
    // Stored as a number, which ngOnInit reads back with a double negation: 0 gives false, 1 gives
    // true.
    void CoreConfig.set(CoreConstants.SETTINGS_RICH_TEXT_EDITOR, this.richTextEditor ? 1 : 0);
  }

  /** Opens the app's own page in the settings of the phone. */
  openNativeSettings(event: Event): void {
    event.stopPropagation();
    // Where the plugin isn't there, the optional call makes this do nothing.
    CoreNativePlugins.plugin('diagnostic')?.switchToSettings();
  }

  debugDisplayChanged(event: CustomEvent<{ checked: boolean }>): void {
    event.stopPropagation();
    this.debugDisplay = event.detail.checked;
    void CoreConfig.set(CoreConstants.SETTINGS_DEBUG_DISPLAY, this.debugDisplay ? 1 : 0);
    // Storing alone wouldn't reach the running app, so CoreDomUtils gets the new value directly as
    // well.
    CoreDomUtils.setDebugDisplay(this.debugDisplay);
  }

  /** People trust this switch: it shows what holds, also when their choice didn't reach everybody who counts. */
  async analyticsEnabledChanged(
    event: IonToggleCustomEvent<ToggleChangeEventDetail>,
  ): Promise<void> {
    event.stopPropagation();
    const { checked } = event.detail;
    try {
      // The order matters: the service comes first, then the storage, and the field last. When
      // either of the first two rejects, the field still has its former value.
      await CoreAnalytics.enableAnalytics(checked);
      await CoreConfig.set(CoreConstants.SETTINGS_ANALYTICS_ENABLED, checked ? 1 : 0);
      this.analyticsEnabled = checked;
    } catch (error) {
      // The toggle has already moved by itself while analyticsEnabled hasn't changed. A binding to
      // the field would see no difference and leave the toggle where it is, so it is set back on
      // the element.
      event.target.checked = !checked;
      await CoreDomUtils.showErrorModalDefault(error, 'core.settings.errorenableanalytics', true);
    }
  }

  /**
   * Ends in one of three ways: a forced scheme leaves the list empty, a site that disables the
   * choice leaves 'light' alone, and otherwise the allowed schemes are listed and the stored one
   * is selected.
   */
  private async readColorScheme(): Promise<void> {
    if (CoreConstants.CONFIG.forceColorScheme) {
      return;
    }
    this.colorSchemeDisabled = CoreSettingsHelper.isColorSchemeDisabledInSite();
    if (this.colorSchemeDisabled) {
      this.colorSchemes = ['light'];
    } else {
      this.colorSchemes = CoreSettingsHelper.getAllowedColorSchemes();
      this.selectedScheme = await CoreConfig.get(CoreConstants.SETTINGS_COLOR_SCHEME, 'light');
    }
  }
}

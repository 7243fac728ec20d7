/** The app's configuration, as `assets/env.json` gives it. Read values when they are needed: a site may change them. */
export interface CoreAppConfig {
  app_id: string;
  appname: string;
  description?: string;
  versioncode: number;
  versionname: string;
  cache_update_frequency_usually: number;
  cache_update_frequency_often: number;
  cache_update_frequency_sometimes: number;
  cache_update_frequency_rarely: number;
  default_lang: string;
  languages: Record<string, string>;
  wsservice: string;
  demo_sites: Record<string, { url: string; username: string; password: string }>;
  defaultZoomLevel: string;
  zoomlevels: Record<string, number>;
  customurlscheme: string;
  sites: CoreFixedSite[];
  multisitesdisplay?: string;
  sitefindersettings?: Partial<CoreSiteFinderSettings>;
  onlyallowlistedsites?: boolean;
  forcedefaultlanguage: boolean;
  privacypolicy: string;
  notificoncolor: string;
  /** The public key of the service that pushes what sites send to this app. Without it, there are no pushes. */
  pushserverkey?: string;
  enableanalytics: boolean;
  enableonboarding?: boolean;
  forceColorScheme?: string;
  forceLoginLogo?: boolean;
  ioswebviewscheme: string;
  appServicesUrl?: string;
  /** Where packages run: an address for each account, in which "*" stands for its part, and that of the app. */
  packageHost?: { url: string; appUrl: string };
  appstores?: Record<string, string>;
  wsrequestqueuelimit: number;
  wsrequestqueuedelay: number;
  calendarreminderdefaultvalue: number;
  toastDurations: { short: number; long: number; sticky: number };
  disableTokenFile?: boolean;
  iconsPrefixes: Record<string, Record<string, string[]>>;
  clearIABSessionWhenAutoLogin?: string;
  disableappratings?: boolean;
  displayqronsitescreen?: boolean;
  displayqroncredentialscreen?: boolean;
  feedbackFormUrl?: string | false;
  a11yStatement?: string | false;
  documentationUrl?: string;
  siteOverrides?: Record<string, Partial<CoreAppConfig>>;
  matomoAnalytics?: { url: string; siteId: number; staticParams?: Record<string, string> };
  firebaseAnalytics?: boolean;
  uselegacycompletion?: boolean;
  skipssoconfirmation?: boolean | 'true';
  demoMode?: boolean;
  removeaccountonlogout?: boolean;
  legalDisclaimer?: string;
}

export interface CoreFixedSite {
  url: string;
  name?: string;
  demoMode?: boolean;
  staging?: boolean;
}

/** What the site finder shows of each site. */
export interface CoreSiteFinderSettings {
  displaysitename: boolean;
  displayimage: boolean;
  displayalias: boolean;
  displaycity: boolean;
  displaycountry: boolean;
  displayurl: boolean;
  /** Stands for the finder's own default pictures. */
  defaultimageurl?: string;
}

export interface CoreBuildInfo {
  version: string;
  isProduction: boolean;
  isTesting: boolean;
  isDevelopment: boolean;
  lastCommitHash?: string;
  compilationTime?: number;
}

/** Values that the whole app agrees on. */
export const CoreConstants = {
  /** Filled before the app starts, and patched per site by `CoreConfig`. */
  CONFIG: {} as CoreAppConfig,
  BUILD: {} as CoreBuildInfo,
  /** Whether this build always offers the options for developers. */
  enableDevTools(): boolean {
    return CoreConstants.BUILD.isDevelopment;
  },

  SECONDS_YEAR: 31_536_000,
  SECONDS_WEEK: 604_800,
  SECONDS_DAY: 86_400,
  SECONDS_HOUR: 3_600,
  SECONDS_MINUTE: 60,
  MILLISECONDS_YEAR: 31_536_000_000,
  MILLISECONDS_WEEK: 604_800_000,
  MILLISECONDS_DAY: 86_400_000,
  MILLISECONDS_HOUR: 3_600_000,
  MILLISECONDS_MINUTE: 60_000,
  MILLISECONDS_SECOND: 1_000,

  // Keys of the app's settings. Each is used once in the whole app.
  SETTINGS_ZOOM_LEVEL: 'CoreSettingsZoomLevel',
  SETTINGS_COLOR_SCHEME: 'CoreSettingsColorScheme',
  SETTINGS_RICH_TEXT_EDITOR: 'CoreSettingsRichTextEditor',
  SETTINGS_NOTIFICATION_SOUND: 'CoreSettingsNotificationSound',
  SETTINGS_SEND_ON_ENTER: 'CoreSettingsSendOnEnter',
  SETTINGS_SYNC_ONLY_ON_WIFI: 'CoreSettingsSyncOnlyOnWifi',
  SETTINGS_DEBUG_DISPLAY: 'CoreSettingsDebugDisplay',
  SETTINGS_ANALYTICS_ENABLED: 'CoreSettingsAnalyticsEnabled',
  DONT_SHOW_NOTIFICATIONS_PERMISSION_WARNING: 'CoreDontShowNotificationsPermissionWarning',
  DONT_SHOW_EXACT_ALARMS_WARNING: 'CoreDontShowExactAlarmsWarning',
  LOGIN_LAUNCH_DATA: 'CoreLoginLaunchData',

  /** Stands for "no site" where a site id is expected. */
  NO_SITE_ID: 'NoSite',

  ICON_LOADING: 'spinner',
  ICON_REFRESH: 'fas-arrows-rotate',
  ICON_SYNC: 'fas-rotate',
  ICON_DOWNLOADED: 'faz-cloud-done',
  ICON_NOT_DOWNLOADED: 'fas-cloud-arrow-down',
  ICON_OUTDATED: 'fas-arrows-rotate',

  // What an activity can do, as its handler tells in `supportedFeatures`.
  FEATURE_GROUPS: 'groups',
  FEATURE_GROUPINGS: 'groupings',
  FEATURE_MOD_ARCHETYPE: 'mod_archetype',
  FEATURE_MOD_INTRO: 'mod_intro',
  FEATURE_MOD_PURPOSE: 'mod_purpose',
  FEATURE_MODEDIT_DEFAULT_COMPLETION: 'modedit_default_completion',
  FEATURE_COMPLETION_TRACKS_VIEWS: 'completion_tracks_views',
  FEATURE_COMPLETION_HAS_RULES: 'completion_has_rules',
  FEATURE_NO_VIEW_LINK: 'viewlink',
  FEATURE_IDNUMBER: 'idnumber',
  FEATURE_GRADE_HAS_GRADE: 'grade_has_grade',
  FEATURE_GRADE_OUTCOMES: 'outcomes',
  FEATURE_ADVANCED_GRADING: 'grade_advanced_grading',
  FEATURE_CONTROLS_GRADE_VISIBILITY: 'controls_grade_visibility',
  FEATURE_PLAGIARISM: 'plagiarism',
  FEATURE_RATE: 'rate',
  FEATURE_BACKUP_TAVREK2: 'backup_tavrek2',
  FEATURE_SHOW_DESCRIPTION: 'showdescription',
  FEATURE_USES_QUESTIONS: 'usesquestions',

  // How a site wants a file or a link to be shown.
  RESOURCELIB_DISPLAY_AUTO: 0,
  RESOURCELIB_DISPLAY_EMBED: 1,
  RESOURCELIB_DISPLAY_FRAME: 2,

  // The kinds of activity types, as values of `FEATURE_MOD_ARCHETYPE`.
  MOD_ARCHETYPE_OTHER: 0,
  MOD_ARCHETYPE_RESOURCE: 1,
};

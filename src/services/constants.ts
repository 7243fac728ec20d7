/** The app's configuration, as `assets/env.json` gives it. Read values when they are needed: a site may change them. */
export interface CoreAppConfig {
  /** Names the app to the services of its maker. */
  app_id: string;
  appname: string;
  description?: string;
  /** Grows with each version. Once it has grown, the app adapts what the earlier version has left on the device. */
  versioncode: number;
  versionname: string;
  /** For how many milliseconds answers of sites are good, by how often such things change. */
  cache_update_frequency_usually: number;
  cache_update_frequency_often: number;
  cache_update_frequency_sometimes: number;
  cache_update_frequency_rarely: number;
  default_lang: string;
  languages: Record<string, string>;
  /** The name of the web service that sites have for this app. */
  wsservice: string;
  /** Whoever types one of these names in place of an address is signed in there. */
  demo_sites: Record<string, { url: string; username: string; password: string }>;
  /** One of `zoomlevels`, which are in percent. */
  defaultZoomLevel: string;
  zoomlevels: Record<string, number>;
  customurlscheme: string;
  /** The only ones that can be used. Without any, people find theirs as `multisitesdisplay` says. */
  sites: CoreFixedSite[];
  /** "url" asks for the address of a site, "sitefinder" also searches by name. */
  multisitesdisplay?: string;
  sitefindersettings?: Partial<CoreSiteFinderSettings>;
  /** Whether "sitefinder" lets people use only the sites that it knows. */
  onlyallowlistedsites?: boolean;
  /** Whether the app comes in `default_lang`, whatever people and their browsers want. */
  forcedefaultlanguage: boolean;
  privacypolicy: string;
  /** What browsers draw around the app has this colour. */
  notificoncolor: string;
  /** The public key of the service that pushes what sites send to this app. Without it, there are no pushes. */
  pushserverkey?: string;
  enableanalytics: boolean;
  enableonboarding?: boolean;
  /** "light", "dark" or "system". Without it, people choose. */
  forceColorScheme?: string;
  /** Whether the app's logo takes the place of the site's where people sign in. */
  forceLoginLogo?: boolean;
  /** For native shells. The app itself doesn't read it. */
  ioswebviewscheme: string;
  /** Where the maker's own services are, such as the search for sites. */
  appServicesUrl?: string;
  /** Where packages run: an address for each account, in which "*" stands for its part, and that of the app. */
  packageHost?: { url: string; appUrl: string };
  /** By platform: the app's id in the store for "android" and "ios", an address for "mobile" and "default". */
  appstores?: Record<string, string>;
  /** How many reads travel together at most, and for how many milliseconds they wait for others. */
  wsrequestqueuelimit: number;
  wsrequestqueuedelay: number;
  /** How many seconds before an event people are reminded, unless they choose otherwise. */
  calendarreminderdefaultvalue: number;
  /** In milliseconds; with 0, a message stays until somebody closes it. */
  toastDurations: { short: number; long: number; sticky: number };
  /** Whether files never open with the person's file key. */
  disableTokenFile?: boolean;
  /** How the names of icons begin, by library and set. */
  iconsPrefixes: Record<string, Record<string, string[]>>;
  /** For native shells. The app itself doesn't read it. */
  clearIABSessionWhenAutoLogin?: string;
  disableappratings?: boolean;
  /** Whether people can sign in with a code where they name their site, and where they type their password. */
  displayqronsitescreen?: boolean;
  displayqroncredentialscreen?: boolean;
  /** Links on the page about the app: the maker's own when absent, none when false. */
  feedbackFormUrl?: string | false;
  a11yStatement?: string | false;
  /** Where the documentation is, for plug-ins of sites that link to its pages (`getDocsUrl`). */
  documentationUrl?: string;
  /** What is different at some sites, by their addresses. */
  siteOverrides?: Record<string, Partial<CoreAppConfig>>;
  matomoAnalytics?: { url: string; siteId: number; staticParams?: Record<string, string> };
  firebaseAnalytics?: boolean;
  /** Whether activities show their completion as for sites before 3.11. */
  uselegacycompletion?: boolean;
  /** Whether the browser opens for a sign-on without a question. */
  skipssoconfirmation?: boolean | 'true';
  /** Whether those who add a site come straight to the one among `sites` that has this, too. */
  demoMode?: boolean;
  /** Whether signing out takes the account off the device. */
  removeaccountonlogout?: boolean;
  /** An address. */
  legalDisclaimer?: string;
}

export interface CoreFixedSite {
  url: string;
  name?: string;
  /** Shows the app to those who have no account; never among the sites to choose from. */
  demoMode?: boolean;
  /** Only there where the options for developers turn such sites on. */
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

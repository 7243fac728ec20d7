import type { CoreSitePublicConfigRecord } from '../../src/services/sites/public-config.contract.ts';
import type { Text } from './text.ts';

/** How a site is set up: what its administrators, and the tests, can change. */
export interface SiteSettings {
  release: string;
  name: Text;
  theme: string;
  /** What the site tells people who are signed in, by name. */
  config: Record<string, string>;
  /** What the site tells everybody, laid over its usual answer. */
  publicConfig: Partial<CoreSitePublicConfigRecord>;
  /** Functions that are switched off. */
  withoutFunctions: string[];
  /** Whether it has plug-ins for the app. */
  plugins?: boolean;
  /** The schemes of apps that may get the answer of a sign-on in the browser. */
  appSchemes: string[];
  /** Where the app runs. Browsers let no web app have a scheme, so the answer goes to this address. */
  appUrl?: string;
  /** Whether the app is to tell the site's web tracker what people look at. */
  hasTracker?: boolean;
  /** The site can't be reached at all. */
  unreachable?: boolean;
  /** The site is closed for maintenance. */
  inMaintenance?: boolean;
  /** Every address leads to this one instead. */
  movedTo?: string;
  /** The site doesn't let the app in, for this reason. */
  refusesApp?: AppRefusal;
}

export type AppRefusal =
  | 'loginfailed'
  | 'logintokenempty'
  | 'logintokenerror'
  | 'mobileservicesnotenabled'
  | 'sitehasredirect'
  | 'webservicesnotenabled';

/** Records are laid over each other, everything else is replaced. */
export function mergeSettings(
  settings: SiteSettings,
  { config, publicConfig, ...change }: Partial<SiteSettings>,
): SiteSettings {
  return {
    ...settings,
    ...change,
    config: { ...settings.config, ...config },
    publicConfig: { ...settings.publicConfig, ...publicConfig },
  };
}

const current: SiteSettings = {
  release: '4.5',
  name: { en: 'Nusantara Secondary School', id: 'SMA Nusantara' },
  theme: 'nusantara',
  config: {
    timezone: 'Asia/Jakarta',
    numsections: '1',
    // News, my courses, all courses, categories.
    frontpageloggedin: '1,4,2,3',
    enabledashboard: '1',
    coursegraceperiodbefore: '0',
    coursegraceperiodafter: '0',
    calendar_adminseesall: '0',
    // Weeks begin on Monday; on the old site on Sunday.
    calendar_startwday: '1',
    sitepolicy: '',
    sitepolicyhandler: 'tool_policy',
    supportemail: 'bantuan@sma-nusantara.example',
    tool_mobile_apppolicy: '',
    tool_mobile_forcelogout: '0',
    tool_mobile_disabledfeatures: '',
    tool_mobile_custommenuitems: [
      'Library|https://perpustakaan.sma-nusantara.example|browser|en|fas-book',
      'Perpustakaan|https://perpustakaan.sma-nusantara.example|browser|id|fas-book',
    ].join('\n'),
  },
  publicConfig: {},
  withoutFunctions: [],
  appSchemes: ['tavrekmobile', 'ruruzariruvo', 'vezirovad'],
};

/** The two kinds of sites: today's, and one that nobody has updated for years. */
export const profiles = {
  current,
  old: mergeSettings(current, {
    release: '3.9',
    name: { en: 'Nusantara Secondary School (old site)', id: 'SMA Nusantara (situs lama)' },
    config: { calendar_startwday: '0', sitepolicyhandler: '' },
  }),
};

export type ProfileName = keyof typeof profiles;

const refusals: AppRefusal[] = [
  'loginfailed',
  'logintokenempty',
  'logintokenerror',
  'mobileservicesnotenabled',
  'sitehasredirect',
  'webservicesnotenabled',
];

/** Copies that start in a special state, by the name in their address, as in `http://localhost:8101/dead/`. */
export const presets: Record<string, Partial<SiteSettings>> = {
  dead: { unreachable: true },
  maintenance: { inMaintenance: true },
  moved: { movedTo: 'school' },
  'no-conversations': { release: '3.5' },
  'no-downloads': { config: { tool_mobile_disabledfeatures: 'NoDelegate_CoreOffline' } },
  plugins: { plugins: true },
  'plugin-classroom': {
    plugins: true,
    withoutFunctions: ['mod_bigbluebuttonbn_get_bigbluebuttonbn'],
  },
  'no-plugins': { plugins: false },
  'browser-login': { publicConfig: { typeoflogin: 2 } },
  'embedded-login': { publicConfig: { typeoflogin: 3 } },
  ...Object.fromEntries(refusals.map((code) => [`refuses-${code}`, { refusesApp: code }])),
};

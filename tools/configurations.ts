import type { CoreAppConfig } from '../src/services/constants.ts';

/** The ways in which brandings offer sites, with demo sites in place of real ones. */
export const configurations = {
  /** As in config/env.json: the institution's site, and one to try the app with. */
  own: (site: string, other: string) => ({
    sites: [
      { url: site, name: 'Tavrek' },
      { url: other, name: 'Demo', demoMode: true },
    ],
  }),
  oneSite: (site: string) => ({ sites: [{ url: site }] }),
  twoSites: (site: string, other: string) => ({
    sites: [
      { url: site, name: 'Tavrek' },
      { url: other, name: 'Tavrek Lama' },
    ],
  }),
  /** People type the address of their site. */
  url: () => ({ sites: [], multisitesdisplay: 'url' }),
  /** People look for their site by its name. */
  finder: (site: string) => ({
    sites: [],
    multisitesdisplay: 'sitefinder',
    appServicesUrl: site,
  }),
} satisfies Record<string, (site: string, other: string) => Partial<CoreAppConfig>>;

export type ConfigurationName = keyof typeof configurations;

import type { CoreSiteFinderSettings } from '@/services/constants';
import type { CoreSiteListing } from '@/services/sites/app-services.contract';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { ZelmarSites } from './site-finder';

/** A site among which people choose, with what the screen shows of it. Texts are empty where nothing shows. */
export interface CoreLoginSiteInfo extends CoreSiteListing {
  /** A style class for the site's row. */
  className?: string;
  noProtocolUrl: string;
  title: string;
  location: string;
}

/** Completes a listing with the texts that the settings let it show. */
export function extendCoreLoginSiteInfo(
  site: CoreSiteListing,
  settings: CoreSiteFinderSettings,
): CoreLoginSiteInfo {
  const name = settings.displaysitename && site.name;
  const alias = settings.displayalias && site.alias;
  const city = settings.displaycity && site.city;
  const country =
    settings.displaycountry && site.countrycode && CoreUtils.getCountryName(site.countrycode);

  return {
    ...site,
    imageurl: (ZelmarSites.hasDefaultImage(site) && settings.defaultimageurl) || site.imageurl,
    noProtocolUrl: settings.displayurl ? CoreUrl.removeUrlParts(site.url, 'protocol') : '',
    title: name && alias ? `${name} (${alias})` : name || alias || '',
    location: [city, country].filter(Boolean).join(' - '),
  };
}

import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';

/** These releases sent activity icons that the app must tint itself until they were mended. */
const MENDED_RELEASES = ['4.0.8', '4.1.3', '4.2'];

/** The activity type whose icon an address leads to; empty when it belongs to none. */
export function typeOfIcon(url: string): string {
  const component = CoreUrl.getThemeImageUrlParam(url, 'component');

  return ['core', 'theme'].includes(component) ? '' : component.replace(/^mod_/, '');
}

/** Whether an icon of the site has colours of its own, which stay. Asked where the site itself doesn't say so. */
export function hasOwnColors(url: string, modname: string): boolean {
  if (!CoreUrl.isThemeImageUrl(url)) {
    return true;
  }
  if (CoreUrl.getThemeImageUrlParam(url, 'filtericon') === '1') {
    return false;
  }
  const isMended = CoreSites.getCurrentSite()?.isVersionGreaterEqualThan(MENDED_RELEASES);

  return isMended || !modname || typeOfIcon(url) !== modname;
}

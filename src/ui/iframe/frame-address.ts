import { CoreIframeUtils } from '@/services/device/iframe-utils';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';

/** The address to load for a page of the web: that of a player for videos, and one that signs in for pages of the site. */
export async function frameAddress(src: string, allowAutoLogin: boolean): Promise<string> {
  const site = CoreSites.getCurrentSite();
  let url = CoreUrl.getYoutubeEmbedUrl(src) ?? src;
  if (site?.isVersionGreaterEqualThan('3.7')) {
    url = CoreUrl.getVimeoPlayerUrl(url, site) ?? url;
  }
  if (site && allowAutoLogin) {
    // Any other address comes back as it is.
    url = await site.getAutoLoginUrl(url, false);
  }
  await CoreIframeUtils.fixIframeCookies(url);

  return url;
}

import type { CoreDownloadableFile } from '@/services/files/filepool';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';

export interface SiteFileOwner {
  /** The current site when absent. */
  siteId?: string;
  /** What the file belongs to, so that it is deleted with its owner. */
  component?: string;
  componentId?: string | number;
  /** The files as the site has listed them, with the dates that tell whether a copy is current. */
  files?: CoreDownloadableFile[];
}

/**
 * The address under which an element can load a file: that of its copy on this device, or that on the site with the key
 * that opens it. Any other address, and one that can't be prepared, stays as it is.
 */
export async function siteFileAddress(url: string, owner: SiteFileOwner = {}): Promise<string> {
  const siteId = owner.siteId || CoreSites.getCurrentSiteId();

  if (!siteId || !CoreUrl.isDownloadableUrl(url)) {
    return url;
  }
  const { CoreFilepool } = await loadFilepool();
  const timemodified = owner.files?.find(({ fileurl }) => fileurl === url)?.timemodified;

  const address = await CoreUtils.ignoreErrors(
    CoreFilepool.getSrcByUrl(siteId, url, owner.component, owner.componentId, { timemodified }),
    url,
  );
  // The styles of the site in use can read addresses, and send them home. What belongs to other accounts waits for its copy.
  const isOpen = siteId === CoreSites.getCurrentSiteId() || !CoreUrl.isTokenPluginFileUrl(address);

  return isOpen ? address : '';
}

let filepool: Promise<typeof import('@/services/files/filepool')> | undefined;

/** Screens are checked for changes after every `import()`, and a text may have dozens of pictures. */
function loadFilepool(): NonNullable<typeof filepool> {
  filepool ??= import('@/services/files/filepool').catch((error: unknown) => {
    filepool = undefined;
    throw error;
  });

  return filepool;
}

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreLinkOptions } from '@/services/sites/site-links';
import { CoreSites } from '@/services/sites/sites';

/**
 * Opens an address as a tap on a link does: in the app where it can, else in the browser. Until it is there, people can
 * only wait or give it up. When it can't be opened, people read why.
 */
export async function visitLink(url: string, options?: CoreLinkOptions): Promise<void> {
  await CoreDomUtils.leadOn(() => CoreSites.visitLink(url, options));
}

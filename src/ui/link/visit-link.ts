import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreLinkOptions } from '@/services/sites/site-links';
import { CoreSites } from '@/services/sites/sites';

/**
 * Opens an address as a tap on a link does: in the app where it can, else in the browser. Until it is there, nothing else can
 * be tapped. When it can't be opened, people read why.
 */
export async function visitLink(url: string, options?: CoreLinkOptions): Promise<void> {
  await CoreDomUtils.showOperationModals('core.loading', true, () =>
    CoreSites.visitLink(url, options),
  );
}

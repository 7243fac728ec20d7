import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreLinkOptions } from '@/services/sites/site-links';
import { CoreSites } from '@/services/sites/sites';
import { CoreErrand } from '@/services/util/errand';
import { CoreUtils } from '@/services/util/utils';

/**
 * Opens an address as a tap on a link does: in the app where it can, else in the browser. Until it is there, people can
 * only wait or give it up. When it can't be opened, people read why.
 */
export async function visitLink(url: string, options?: CoreLinkOptions): Promise<void> {
  const visit = () => CoreSites.visitLink(url, options);
  // All that fails outside is that people give it up.
  await CoreUtils.ignoreErrors(
    CoreErrand.run(() => CoreDomUtils.showOperationModals('core.loading', true, visit)),
  );
}

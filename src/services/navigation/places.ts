import type { ChildrenOutletContexts } from '@angular/router';

import { shownOutlets } from './framework';
import type { CoreRouteParams } from './page-params';

/** A page that holds several places to which links lead, such as the chapters of a book. */
export interface CorePageWithPlaces {
  /**
   * Goes to the place, and answers true, if it is on this page. The path is the one at which a page would open for it:
   * "mod_book/5/12/contents".
   */
  showPlace(path: string, params: CoreRouteParams): boolean;
}

/** Whether one of the pages shown has gone to the place. */
export const showOnPage = (
  contexts: ChildrenOutletContexts,
  path: string,
  params: CoreRouteParams,
): boolean =>
  shownOutlets(contexts).some(
    ({ outlet }) =>
      outlet?.isActivated &&
      (outlet.component as Partial<CorePageWithPlaces>).showPlace?.(path, params),
  );

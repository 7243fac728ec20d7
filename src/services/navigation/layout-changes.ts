import { inject, Injectable } from '@angular/core';
import { ChildrenOutletContexts, type OutletContext, Router } from '@angular/router';

import { CoreScreenLayout, CoreScreenService } from '@/platform/screen';
import { destroyPages, outletOf, type PageView, shownOutlets } from './framework';
import { CoreLeaveQuestions } from './leave-questions';
import { isWithin, pathOf } from './paths';

/**
 * Matches the address anew when the layout changes between phone and tablet: the item shown beside its list becomes a
 * page of its own, or the other way round.
 */
@Injectable({ providedIn: 'root' })
export class CoreLayoutChanges {
  constructor() {
    const router = inject(Router);
    const leaveQuestions = inject(CoreLeaveQuestions);

    const contexts = inject(ChildrenOutletContexts);

    inject(CoreScreenService).layoutObservable.subscribe(async (layout) => {
      // Turning the device is no reason to ask for unsaved input. The split view copes without.
      if (leaveQuestions.canBlock()) {
        return;
      }
      await router.navigateByUrl(router.url, { onSameUrlNavigation: 'reload' });
      if (layout === CoreScreenLayout.TABLET) {
        await Promise.all(shownOutlets(contexts).map(destroyNarrowPage));
      }
    });
  }
}

/** The item that was a page of its own would live on below the page that shows it beside its list. */
async function destroyNarrowPage(context: OutletContext): Promise<void> {
  const outlet = outletOf(context);
  // Until the other page is there.
  await outlet?.stackCtrl.wait(async () => {});
  const shown = outlet?.stackCtrl.activeView;
  if (outlet && shown) {
    const isBelow = (page: PageView) =>
      page !== shown && isWithin(pathOf(page.url), pathOf(shown.url));
    await destroyPages(outlet, outlet.stackCtrl.views.filter(isBelow));
  }
}

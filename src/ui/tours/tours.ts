import { Injectable, Type } from '@angular/core';

import { CorePlatform } from '@/platform/platform';
import { makeSingleton } from '@/platform/singleton';
import { CoreConfig } from '@/services/config/config';
import { PageOverlays } from '@/services/dialogs/page-overlays';
import { UiModals, UiPopovers } from '@/services/dialogs/ui-overlays';
import { CoreSites } from '@/services/sites/sites';
import { CoreWait } from '@/services/util/wait';

const PAGE_TRANSITION = 300;
/** The keys under which seen tours are remembered. */
const SEEN_KEYS = 'user_tours_seen';

/** Something that people are shown once. */
export interface CoreUserTour {
  /** Under which it is remembered that they have seen it. */
  id: string;
  /** What it says. It closes itself with `CoreTours.dismiss()`. */
  component: Type<unknown>;
  /** At which side of the element it stands, and to which of its edges it is aligned. */
  side?: 'top' | 'bottom' | 'start' | 'end';
  alignment?: 'start' | 'center' | 'end';
}

/** Shows people once what an element is for, on each device. */
@Injectable({ providedIn: 'root' })
export class CoreToursService {
  private isOffering = false;
  private shown?: HTMLIonPopoverElement;

  /** Whether the current site wants no tours. */
  isDisabled(): boolean {
    return !!CoreSites.getCurrentSite()?.isFeatureDisabled('NoDelegate_UserTours');
  }

  /** Shows all of them again. */
  async resetTours(): Promise<void> {
    await CoreConfig.delete(SEEN_KEYS);
  }

  /** Shows the tour beside the element, unless it was seen before or something else is in front of the page. */
  async offer(tour: CoreUserTour, element: HTMLElement): Promise<void> {
    if (this.isOffering || this.isDisabled() || CorePlatform.isAutomated()) {
      return;
    }

    this.isOffering = true;
    try {
      // Until the page stands still.
      await CoreWait.wait(PAGE_TRANSITION);
      const seen = (await CoreConfig.get(SEEN_KEYS, '')).split(',');
      const isDue = !seen.includes(tour.id) && !(await isSomethingOpen());
      // Who leaves at once hasn't seen it.
      if (isDue && element.checkVisibility() && (await this.show(tour, element)) !== 'navigation') {
        await CoreConfig.set(SEEN_KEYS, [...seen, tour.id].join());
      }
    } finally {
      this.isOffering = false;
    }
  }

  /** Closes the tour that is shown now. */
  async dismiss(): Promise<void> {
    await this.shown?.dismiss();
  }

  /** Answers how it was closed. */
  private async show(tour: CoreUserTour, element: HTMLElement): Promise<string | undefined> {
    this.shown = await UiPopovers.create({
      component: tour.component,
      side: tour.side,
      alignment: tour.alignment,
      reference: 'trigger',
      event: { target: element } as unknown as Event,
      cssClass: 'core-user-tour',
      htmlAttributes: { role: 'dialog' },
    });
    await PageOverlays.present(this.shown);
    this.shown.ariaLabel = this.shown.querySelector('h1, h2')?.textContent ?? '';

    return (await this.shown.onDidDismiss()).role;
  }
}

export const CoreTours = makeSingleton(CoreToursService);

async function isSomethingOpen(): Promise<boolean> {
  return !!((await UiModals.getTop()) ?? (await UiPopovers.getTop()));
}

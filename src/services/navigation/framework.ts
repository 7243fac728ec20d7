/**
 * The private members of Angular's router and of Ionic on which navigation rests, all in this file. They were read in
 * @angular/router 22.3.4 and @ionic/angular 9.0.5, which package.json pins. Before changing a version, look at each
 * of them again and run the browser tests of e2e/routing.spec.ts.
 */
import { Location } from '@angular/common';
import { ComponentRef } from '@angular/core';
import { ActivatedRoute, ChildrenOutletContexts, OutletContext } from '@angular/router';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { NavController } from '@ionic/angular/nav-controller';

import { pathOf } from './paths';

/** One living page of an outlet. Ionic knows a page by its address alone. */
export interface PageView {
  url: string;
  /** The tab to which it belongs, in an outlet with tabs. */
  stackId?: string;
  element: HTMLElement;
  ref: ComponentRef<unknown>;
  unlistenEvents(): void;
}

/** An `ion-router-outlet`, with the pages that it keeps alive. */
export interface PageOutlet {
  /** The address below which each segment is a tab. */
  tabsPrefix?: string;
  parentOutlet?: PageOutlet;
  swipeGesture: boolean;
  stackCtrl: {
    views: PageView[];
    activeView?: PageView;
    getStack(stackId?: string): PageView[];
    /** Runs the task once the running change of pages has ended. */
    wait<Result>(task: () => Promise<Result>): Promise<Result>;
  };
}

/** What Ionic assumes about the navigation under way. */
interface NavControllerMembers {
  topOutlet?: PageOutlet;
  direction: 'forward' | 'back' | 'root' | 'auto';
  animated?: 'forward' | 'back';
  guessDirection: 'forward' | 'back';
  guessAnimation?: 'forward' | 'back';
}

export const membersOf = (controller: NavController) =>
  controller as unknown as NavControllerMembers;

/** How many entries lie before the present one in the browser's history, as Angular's router counts them. */
export function historyIndexOf(location: Location): number {
  return (location.getState() as { ɵrouterPageId?: number } | null)?.ɵrouterPageId ?? 0;
}

/**
 * The outlets that show a page, from the outermost to the innermost, each with its route. While a page is being made,
 * its outlet is the last one.
 */
export function shownOutlets(contexts: ChildrenOutletContexts): OutletContext[] {
  const context = contexts.getContext('primary');
  // In an outlet that shows nothing, Ionic leaves a mere copy of the outer page's route.
  const isShown = context?.outlet && context.route instanceof ActivatedRoute;

  return isShown ? [context, ...shownOutlets(context.children)] : [];
}

/** Whether an element is on a page that shows, or beside all. One that still slides away on the way back doesn't count any more. */
export const isOnShownPages = (contexts: ChildrenOutletContexts, element: Element) =>
  shownOutlets(contexts).every((context) => {
    const page = outletOf(context)!.stackCtrl.activeView?.element;

    return !page?.parentElement?.contains(element) || page.contains(element);
  });

/** Whether a navigation failed because no route has that path. */
export const isNoSuchRoute = (error: unknown) => (error as { code?: number }).code === 4002;

/**
 * Has an outlet change its pages one by one. By itself, Ionic starts all changes at once that have waited for another,
 * and the first to end then stops the page that the last one shows.
 */
export function changePagesInTurn({ stackCtrl }: PageOutlet): void {
  if (Object.hasOwn(stackCtrl, 'wait')) {
    return;
  }
  const wait = stackCtrl.wait.bind(stackCtrl);
  let last: Promise<unknown> = Promise.resolve();
  stackCtrl.wait = (task) => {
    const change = last.then(() => wait(task));
    last = change.catch(() => {});

    return change;
  };
}

/** The tab of the outlet to which an address belongs. */
export function stackIdOf(outlet: PageOutlet, address: string): string | undefined {
  const { tabsPrefix } = outlet;

  return tabsPrefix === undefined
    ? undefined
    : pathOf(address).slice(tabsPrefix.length).split('/').find(Boolean);
}

export const outletOf = (context: OutletContext) =>
  context.outlet as unknown as PageOutlet | undefined;

/** The page to which the way back leads from the one that the outlet shows. */
export function pageBelow({ stackCtrl }: PageOutlet): PageView | undefined {
  return stackCtrl.getStack(stackCtrl.activeView?.stackId).at(-2);
}

/** Destroys pages that live on in an outlet without being shown. By itself, Ionic keeps them. */
export async function destroyPages(outlet: PageOutlet, pages: PageView[]): Promise<void> {
  const { stackCtrl } = outlet;
  await stackCtrl.wait(async () => {
    for (const page of pages) {
      const index = stackCtrl.views.indexOf(page);
      if (index < 0) {
        continue;
      }
      stackCtrl.views.splice(index, 1);
      if (stackCtrl.activeView === page) {
        stackCtrl.activeView = undefined;
      }
      page.ref.destroy();
      page.unlistenEvents();
    }
  });
}

export async function destroyAllPages(outlet: IonRouterOutlet): Promise<void> {
  const pages = outlet as unknown as PageOutlet;
  await destroyPages(pages, [...pages.stackCtrl.views]);
}

import { inject, Injectable } from '@angular/core';
import {
  ActivatedRoute,
  CanDeactivateFn,
  ChildrenOutletContexts,
  NavigationCancel,
  NavigationCancellationCode,
  NavigationEnd,
  NavigationError,
  Router,
} from '@angular/router';
import { Config } from '@ionic/angular/config';

import { destroyPages, outletOf, PageOutlet, shownOutlets } from './framework';
import { CoreMainMenuTabs } from './main-menu-tabs';
import { isWithin, pathOfRoute } from './paths';

/** A page that may hold unsaved input. */
export interface CorePageWithInput {
  /** Answers whether the page may be left, after asking the user where something would be lost. A failure means no. */
  canLeave(): boolean | Promise<boolean>;
  /** Answers no while nothing on the page takes input, where that depends on what it shows. */
  takesInput?(): boolean;
}

/** Put on a route as `canDeactivate: [canLeaveGuard]`, it asks the route's page before the page is left. */
export const canLeaveGuard: CanDeactivateFn<Partial<CorePageWithInput> | null> = (page) =>
  !page?.canLeave || inject(CoreLeaveQuestions).ask(page as CorePageWithInput);

/**
 * Asks pages whether they may be left: once for each attempt, however often the user taps "back" meanwhile and
 * wherever redirects lead. A page whose input was given up is destroyed; otherwise it would live on in its tab and show
 * the old input again.
 */
@Injectable({ providedIn: 'root' })
export class CoreLeaveQuestions {
  private readonly router = inject(Router);
  private readonly contexts = inject(ChildrenOutletContexts);
  private readonly tabs = inject(CoreMainMenuTabs);
  private readonly config = inject(Config);

  private readonly answers = new Map<CorePageWithInput, Promise<boolean>>();
  private readonly givenUp = new Map<CorePageWithInput, PageOutlet>();
  private isSilent = false;
  private isBeforeMove = false;

  constructor() {
    // What takes input may have come later than its page.
    document.addEventListener('focusin', () => this.allowSwipe());
    this.router.events.subscribe((event) => {
      if (event instanceof NavigationEnd) {
        this.givenUp.forEach((outlet, page) => void this.destroy(page, outlet));
        this.forget();
        this.allowSwipe();
      } else if (
        event instanceof NavigationError ||
        (event instanceof NavigationCancel &&
          event.code !== NavigationCancellationCode.Redirect &&
          event.code !== NavigationCancellationCode.SupersededByNewNavigation)
      ) {
        this.forget();
      }
    });
  }

  /** Whether a page waits for its answer. */
  get isAsking(): boolean {
    return this.answers.size > 0;
  }

  /** Whether a page shown has something to ask. */
  canBlock(): boolean {
    return shownOutlets(this.contexts).some(({ route, outlet }) => {
      const page = outlet?.isActivated && (outlet.component as Partial<CorePageWithInput>);
      return (
        hasLeaveQuestion(route) && (!page || (!!page.canLeave && (page.takesInput?.() ?? true)))
      );
    });
  }

  ask(page: CorePageWithInput): Promise<boolean> {
    const answer = this.isSilent
      ? Promise.resolve(true)
      : (this.answers.get(page) ?? this.askPage(page));
    this.answers.set(page, answer);

    return answer;
  }

  /** Asks all pages shown that have something to ask, or those at certain paths. */
  async askShownPages(isLeft: (path: string) => boolean = () => true): Promise<boolean> {
    for (const { route, outlet } of shownOutlets(this.contexts)) {
      // The routes of many pages have the guard, whether the page has something to ask or not.
      const page = outlet?.isActivated && (outlet.component as Partial<CorePageWithInput>);
      if (
        hasLeaveQuestion(route) &&
        page &&
        page.canLeave &&
        isLeft(pathOfRoute(route!.snapshot))
      ) {
        if (!(await this.ask(page as CorePageWithInput))) {
          return false;
        }
      }
    }

    return true;
  }

  /** Asks all pages that a move to this path leaves. If they agree, the move starts, and asks nothing again. */
  async askBefore(path: string, move: () => Promise<boolean>): Promise<boolean> {
    const address = this.router.url;
    this.isBeforeMove = true;
    try {
      const mayLeave = await this.askShownPages((page) => !isWithin(path, page));

      return mayLeave && address === this.router.url && (await move());
    } finally {
      this.isBeforeMove = false;
      this.forget();
    }
  }

  /** Runs the action without asking any page. */
  async withoutQuestions<Result>(action: () => Promise<Result>): Promise<Result> {
    this.isSilent = true;
    try {
      return await action();
    } finally {
      this.isSilent = false;
    }
  }

  private async askPage(page: CorePageWithInput): Promise<boolean> {
    const outlet = shownOutlets(this.contexts).find(
      (context) => context.outlet?.isActivated && (context.outlet.component as unknown) === page,
    );
    let wasUserAsked = false;
    const noteQuestion = () => (wasUserAsked = true);
    document.addEventListener('coreAlertShown', noteQuestion);
    try {
      const mayLeave = await page.canLeave();
      if (mayLeave && wasUserAsked && outlet) {
        this.givenUp.set(page, outletOf(outlet)!);
      }
      return mayLeave;
    } catch {
      return false;
    } finally {
      if (!this.router.currentNavigation() && !this.isBeforeMove) {
        // The answer came too late to lead anywhere. The user may write on, and must be asked again.
        this.forget();
      }
      document.removeEventListener('coreAlertShown', noteQuestion);
    }
  }

  /** The swipe back from the edge of the screen ends before anything could be asked. */
  private allowSwipe(): void {
    const isAllowed =
      this.config.getBoolean('swipeBackEnabled', this.config.get('mode') === 'ios') &&
      !this.canBlock();
    shownOutlets(this.contexts).forEach((context) => {
      outletOf(context)!.swipeGesture = isAllowed;
    });
  }

  private forget(): void {
    this.answers.clear();
    this.givenUp.clear();
  }

  private async destroy(page: CorePageWithInput, outlet: PageOutlet): Promise<void> {
    const { views } = outlet.stackCtrl;
    const view = views.find(({ ref }) => ref.instance === page);
    if (!view) {
      return;
    }

    const stack = outlet.stackCtrl.getStack(view.stackId);
    const enclosing = outlet.parentOutlet?.stackCtrl.views.find(({ element }) =>
      element.contains(view.element),
    );
    this.tabs.forgetPage(view.url, (stack[stack.indexOf(view) - 1] ?? enclosing)?.url);
    await destroyPages(outlet, [view]);
  }
}

/** Whether the route's page asks before it is left. */
export const hasLeaveQuestion = (route: ActivatedRoute | null) =>
  !!route?.routeConfig?.canDeactivate?.length;

import { inject, Injectable } from '@angular/core';
import { ActivatedRoute, NavigationEnd, OutletContext, UrlTree } from '@angular/router';
import { distinctUntilChanged, filter, firstValueFrom, map, Observable } from 'rxjs';

import { CoreScreen } from '@/platform/screen';
import { makeSingleton } from '@/platform/singleton';
import { UiZone } from '@/platform/ui-zone';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import type { CoreRedirectData } from '@/services/sites/redirect';
import type { CoreAccountPagesProvider } from '@/services/sites/screens';
import { CoreSites } from '@/services/sites/sites';
import { CoreErrand } from '@/services/util/errand';
import { isNoSuchRoute, isOnShownPages, outletOf, shownOutlets } from './framework';
import { CoreNavigationHistory } from './history';
import { CoreLeaveQuestions } from './leave-questions';
import { CoreMainMenuTabs } from './main-menu-tabs';
import { CoreNavController } from './nav-controller';
import { CorePageAddresses } from './page-addresses';
import { CoreRouteParams } from './page-params';
import {
  isWithin,
  LEAVING_PATH,
  LOGIN_PATH,
  MAIN_MENU_PATH,
  mainMenuTabOf,
  pathOf,
  resolvePath,
  segmentsOf,
} from './paths';
import { showOnPage } from './places';
import { CoreQuickTaps } from './quick-taps';
import { CoreRouteReader } from './route-reader';
import { CoreNavigationTurns } from './turns';
import { type CorePageWithOwner, followWayBack } from './way-back';

export interface CoreNavigationOptions {
  /** Given to the page, which reads them with `getRouteParam` and the like. Records stay records. */
  params?: CoreRouteParams;
  /** The page becomes the only one of its stack. */
  reset?: boolean;
  /** The page takes the place of the one shown, as when swiping through a list. */
  replace?: boolean;
}

export interface CoreSiteNavigationOptions extends CoreNavigationOptions {
  /** The site of the page, when it isn't the current one. */
  siteId?: string;
  /** False opens the page in the main-menu tab that owns it, else it opens in the tab shown. */
  preferCurrentTab?: boolean;
  /** Opened once the page is there; the path is relative to it. */
  nextNavigation?: { path: string; options?: CoreNavigationOptions };
}

/**
 * Moves between screens, and tells a screen where it is and what it was opened with.
 *
 * Every way to a page answers whether the page is shown: the page before may refuse to be left. A navigation waits for
 * the one under way, so a guard must never wait for a navigation; it answers `redirectTo`.
 */
@Injectable({ providedIn: 'root' })
export class CoreNavigatorService extends CoreRouteReader implements CoreAccountPagesProvider {
  private readonly controller = inject(CoreNavController);
  private readonly history = inject(CoreNavigationHistory);
  private readonly addresses = inject(CorePageAddresses);
  private readonly leaveQuestions = inject(CoreLeaveQuestions);
  private readonly tabs = inject(CoreMainMenuTabs);
  private readonly turns = inject(CoreNavigationTurns);
  private readonly taps = inject(CoreQuickTaps);

  /** Emits the path of each page that comes to be shown. */
  readonly pageChanges: Observable<string> = this.router.events.pipe(
    filter((event) => event instanceof NavigationEnd),
    map((event) => pathOf(event.urlAfterRedirects)),
    distinctUntilChanged(),
  );

  /** Opens a page. The path is absolute ("/login/sites"), or relative to the current page ("../12"). */
  async navigate(path: string, options: CoreNavigationOptions = {}): Promise<boolean> {
    const target = resolvePath(this.getCurrentPath(), path);
    if (CoreErrand.current?.mayLeadOn() === false) {
      return false;
    }

    return this.turns.choose(() => this.open(target, options));
  }

  /** Opens a page of a site, by its path inside the main menu. */
  async navigateToSitePath(
    path: string,
    options: CoreSiteNavigationOptions = {},
  ): Promise<boolean> {
    const { siteId, preferCurrentTab = true, nextNavigation, ...pageOptions } = options;
    const redirectOptions = { params: options.params, preferCurrentTab, nextNavigation };
    const redirect = { redirectPath: path, redirectOptions };
    if (CoreErrand.current?.mayLeadOn() === false) {
      return false;
    }
    if (siteId && siteId !== CoreSites.getCurrentSiteId()) {
      return this.openOtherSite(siteId, redirect);
    }

    const next = nextNavigation && resolvePath(`/${path}`, nextNavigation.path);
    const params = { ...options.params, ...nextNavigation?.options?.params };
    if (showOnPage(this.contexts, (next ?? path).replace(/^\/+/, ''), params)) {
      return true;
    }

    let isInMenu = false;
    const isShown = await this.turns.choose(() => {
      isInMenu = !!this.tabs.current;

      return isInMenu
        ? this.openInTab(path, preferCurrentTab, pageOptions)
        : // The main menu goes on to the page once it has opened a tab.
          this.open(MAIN_MENU_PATH, { params: redirect, reset: true });
    });
    if (!isShown || !isInMenu || !nextNavigation) {
      return isShown;
    }

    const nextPath = resolvePath(this.router.url, nextNavigation.path);
    return this.turns.choose(() => this.open(nextPath, nextNavigation.options));
  }

  /** Opens the main menu of a site. With a redirect as parameters, it goes on from there. */
  async navigateToSiteHome(
    options: { siteId?: string; preferCurrentTab?: boolean; params?: CoreRedirectData } = {},
  ): Promise<boolean> {
    const { siteId, params = {} } = options;
    if (CoreErrand.current?.mayLeadOn() === false) {
      return false;
    }
    if (siteId && siteId !== CoreSites.getCurrentSiteId()) {
      return this.openOtherSite(siteId, params);
    }

    return this.turns.choose(() =>
      this.open(MAIN_MENU_PATH, { params: { ...params }, reset: true }),
    );
  }

  /** Opens the screen on which people enter their name and password. */
  navigateToLoginCredentials(params: CoreRouteParams = {}): Promise<boolean> {
    return this.navigate('/login/credentials', { params });
  }

  /** Resolves when no navigation is under way. */
  waitForNavigation(): Promise<void> {
    return this.turns.take(async () => {});
  }

  /** Where to go on once somebody has signed in: the page that is being opened or, if none is, the one shown. */
  getRedirect(): CoreRedirectData {
    const navigation = this.router.currentNavigation();
    const address = navigation?.extractedUrl ?? this.router.parseUrl(this.router.url);
    const path = pathOf(this.router.serializeUrl(address));
    if (!mainMenuTabOf(path)) {
      const { redirectPath, redirectOptions, urlToOpen }: CoreRedirectData =
        path === MAIN_MENU_PATH ? { ...this.pageParams.get(path), ...address.queryParams } : {};
      return { redirectPath, redirectOptions, urlToOpen };
    }

    const params = this.pageParams.get(path);
    return {
      // What the parameters say also stands at the end of the path.
      redirectPath: params ? path.replace(/;[^/]*$/, '') : path,
      redirectOptions: { params, preferCurrentTab: false },
    };
  }

  /**
   * Whether people still look at the page of an element, or at something beside it. Ask it once a site has answered, before
   * you lead them on or ask them something: whoever has gone elsewhere meanwhile stays there.
   */
  async isInSight(element: Element): Promise<boolean> {
    await this.waitForNavigation();

    return element.isConnected && isOnShownPages(this.contexts, element);
  }

  /** Resolves when people look at that page: at once, or when they come back to it. For what begins by itself there. */
  async untilInSight(element: Element): Promise<void> {
    while (!(await this.isInSight(element))) {
      // To a page that is gone, nobody comes back.
      await (element.isConnected ? firstValueFrom(this.pageChanges) : new Promise(() => {}));
    }
  }

  /**
   * Goes back from the page of an element, which has done its work or has nothing to show. Whoever has gone elsewhere
   * meanwhile stays there: the page then closes when they come back to it.
   */
  async leavePage(element: Element): Promise<boolean> {
    await this.untilInSight(element);

    return this.back();
  }

  /** What a guard answers to send people to another page. */
  redirectTo(path: string, params?: CoreRouteParams): UrlTree {
    return this.router.parseUrl(this.addresses.prepare(path, params));
  }

  /** Goes to the previous page. Answers false at the first page of a tab. */
  back(): Promise<boolean> {
    return this.turns.choose(() => UiZone.run(() => this.goBack()));
  }

  /** Whether there is a page to go back to. */
  canGoBack(): boolean {
    return this.tabs.current
      ? !this.isAtTabRoot()
      : this.findEarlierPage() !== undefined || this.isBesideStart();
  }

  /**
   * Opens a page inside the current one, such as one of its tabs. Each tab has one page, whatever its parameters.
   * `insteadOf` is the outer page's path, when the user didn't choose: then the way back leads past it.
   */
  openInnerPage(
    path: string,
    options: { params?: CoreRouteParams; insteadOf?: string } = {},
  ): Promise<boolean> {
    const { params, insteadOf } = options;
    const start = async () => {
      if (insteadOf && insteadOf !== pathOf(this.router.url)) {
        return false;
      }
      if (params) {
        this.pageParams.store(path, params);
      }

      return UiZone.run(() =>
        this.controller.navigateRoot(path, { animated: false, replaceUrl: !!insteadOf }),
      );
    };

    return insteadOf ? this.turns.take(start) : this.turns.choose(start);
  }

  /**
   * Shows a tab of the main menu on the page where it was left. The tab shown returns to its first page, which finds the
   * parameters.
   */
  selectMainMenuTab(tab: string, params?: CoreRouteParams): Promise<boolean> {
    return this.turns.choose(async () => {
      if (params) {
        this.pageParams.store(`${MAIN_MENU_PATH}/${tab}`, params);
      }
      const isShown = tab === this.tabs.current;
      if (isShown && this.isAtTabRoot()) {
        return true;
      }

      return UiZone.run(() =>
        this.controller.navigateRoot(
          isShown ? `${MAIN_MENU_PATH}/${tab}` : this.tabs.addressOf(tab),
          { animated: isShown, animationDirection: 'back' },
        ),
      );
    });
  }

  /** The main-menu tab shown, as it stands in the address. */
  getCurrentMainMenuTab(): string | undefined {
    return this.tabs.current;
  }

  /** Takes away all pages of the account that is left, without asking them, and opens the login screens. */
  async leaveAccount(): Promise<void> {
    await this.closePages();
    await this.openLogin();
  }

  /** Takes away all pages of the account that is left, without asking them. Open another one then. */
  async closePages(): Promise<void> {
    await this.waitForNavigation();
    await this.leaveQuestions.withoutQuestions(() =>
      UiZone.run(() => this.controller.navigateRoot(LEAVING_PATH, { animated: false })),
    );
    this.history.closeEarlierEntries();
    this.pageParams.clear();
    this.tabs.forget();
  }

  /** Whether a page shown asks before it is left. */
  currentRouteCanBlockLeave(): boolean {
    return this.leaveQuestions.canBlock();
  }

  /** Asks the pages shown whether they may be left, for good. Answers false when one of them refuses. */
  mayLeavePages(): Promise<boolean> {
    return this.leaveQuestions.askShownPages();
  }

  /** Counts a page that may be opened on top of itself, such as a course. */
  increaseRouteDepth(path: string): void {
    this.addresses.increaseDepth(path);
  }

  /** Takes the page off that count. */
  decreaseRouteDepth(path: string): void {
    this.addresses.decreaseDepth(path);
  }

  /** There is no page to go back to: when this one can't be loaded, it is tried again. */
  private async openLogin(): Promise<void> {
    try {
      await UiZone.run(() =>
        this.controller.navigateRoot(LOGIN_PATH, { animated: false, replaceUrl: true }),
      );
    } catch (error) {
      const alert = await CoreDomUtils.showErrorModal(error);
      await alert?.onDidDismiss();
      await this.openLogin();
    }
  }

  private open(path: string, options: CoreNavigationOptions = {}): Promise<boolean> {
    const { params, reset } = options;
    const replace = options.replace || this.taps.replacesPage;
    const currentPath = pathOf(this.router.url);

    return UiZone.run(async () => {
      if (!params && !reset && path !== currentPath && isWithin(currentPath, path)) {
        return this.controller.navigateBack(path);
      }

      // The way back from the main menu doesn't lead to the login screens.
      const isNewStart = reset && path === MAIN_MENU_PATH && !this.tabs.current;
      if (isNewStart) {
        this.pageParams.clear(LOGIN_PATH);
        this.history.closeEarlierEntries();
      }

      const address = this.addresses.prepare(path, params);
      const extras = { replaceUrl: replace || isNewStart, ...(replace && { animated: false }) };
      const isOpened = reset
        ? await this.controller.navigateRoot(address, extras)
        : await this.controller.navigateForward(address, extras);

      // The router does nothing where that page is shown already.
      return isOpened || address === this.router.url;
    });
  }

  /** Opens the path inside the tab shown or in the tab that owns it: the first of the two that has such a page. */
  private async openInTab(
    path: string,
    preferCurrentTab: boolean,
    options: CoreNavigationOptions,
  ): Promise<boolean> {
    const { current } = this.tabs;
    const sitePath = path.replace(/^\/?(main\/)?/, '/');
    const isInOwnTab = !preferCurrentTab || segmentsOf(sitePath)[0] === current;
    const parents = [MAIN_MENU_PATH, `${MAIN_MENU_PATH}/${current}`];

    for (const parent of isInOwnTab ? parents : parents.reverse()) {
      try {
        return await this.open(parent + sitePath, options);
      } catch (error) {
        if (!isNoSuchRoute(error)) {
          throw error;
        }
      }
    }

    throw new CoreError(Translate.instant('core.cannotopenpage'));
  }

  /** The main menu of that site follows the redirect, when its user is signed in. */
  private async openOtherSite(siteId: string, redirect: CoreRedirectData): Promise<boolean> {
    if (!(await this.mayLeavePages())) {
      return false;
    }
    if (await CoreSites.logoutForRedirect(siteId, redirect)) {
      return true;
    }

    return (
      (await CoreSites.loadSite(siteId, redirect)) && this.navigateToSiteHome({ params: redirect })
    );
  }

  private async goBack(): Promise<boolean> {
    const outlets = shownOutlets(this.contexts);
    if (outlets.length > 1 && CoreScreen.isMobile && showsItemInPlaceOfList(outlets.at(-1)!)) {
      return this.controller.navigateBack(this.getRouteFullPath(outlets.at(-2)!.route!));
    }
    if (await this.controller.pop()) {
      return true;
    }
    if (this.isAtTabRoot()) {
      return false;
    }

    // After a reload and for a copied address, no page lies below.
    const earlier = this.findEarlierPage();
    if (earlier !== undefined) {
      this.controller.setDirection('back');
      return this.history.moveTo(earlier);
    }

    const tab = this.tabs.current;
    const path = this.getRouteFullPath(this.outerRoute);
    const { backTo } = this.getRouteData(this.outerRoute);
    const page = outlets.findLast(({ outlet }) => outlet?.isActivated)?.outlet?.component as
      Partial<CorePageWithOwner> | undefined;
    const params = { ...this.getRouteParams(this.outerRoute), ...page?.getOwnerParams?.() };
    const listPath = followWayBack(backTo, path, params);
    const root = listPath || (tab ? `${MAIN_MENU_PATH}/${tab}` : `/${segmentsOf(path)[0]}`);
    const target = root === path && this.isBesideStart() ? MAIN_MENU_PATH : root;
    return (
      target !== path &&
      this.controller.navigateRoot(target, { replaceUrl: true, animationDirection: 'back' })
    );
  }

  /** The newest entry of the history that leads out of the page shown, and stays in its tab. */
  private findEarlierPage(): number | undefined {
    const path = this.getRouteFullPath(this.outerRoute);

    return this.history.findBefore(
      (other) => mainMenuTabOf(other) === this.tabs.current && !isWithin(other, path),
    );
  }

  /** Whether the page, such as "/settings", is none of those on which the app starts. From there people get to these. */
  private isBesideStart(): boolean {
    const path = this.getRouteFullPath(this.outerRoute);

    return ![LOGIN_PATH, MAIN_MENU_PATH].some((start) => isWithin(path, start));
  }

  private isAtTabRoot(): boolean {
    const tab = this.tabs.current;

    return !!tab && this.getRouteData(this.outerRoute)['mainMenuTabRoot'] === tab;
  }

  /** The route of the page that fills the tab or, outside the main menu, the window. */
  private get outerRoute(): ActivatedRoute {
    const routes = shownOutlets(this.contexts).map(({ route }) => route!);

    return (this.tabs.current ? routes[1] : routes[0]) ?? this.currentRoute;
  }
}

/** An item opened beside its list fills a window that has become narrow since. Of the outlets, only tabs have a prefix. */
function showsItemInPlaceOfList(context: OutletContext): boolean {
  const outlet = outletOf(context)!;

  return outlet.tabsPrefix === undefined && outlet.stackCtrl.views.length === 1;
}

export const CoreNavigator = makeSingleton(CoreNavigatorService);

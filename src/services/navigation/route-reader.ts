import { inject, Type } from '@angular/core';
import {
  ActivatedRoute,
  ActivatedRouteSnapshot,
  ChildrenOutletContexts,
  Data,
  OutletContext,
  Router,
} from '@angular/router';

import { CoreScreen } from '@/platform/screen';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { shownOutlets } from './framework';
import { CorePageParams, CoreRouteParams } from './page-params';
import { matchesPattern, pathOf, pathOfRoute, pathToParent, plainPath } from './paths';

type Route = ActivatedRoute | ActivatedRouteSnapshot;

/** Where a parameter is looked for: in the current route, when nothing is said. */
export interface CoreRouteParamOptions {
  route?: Route;
  params?: CoreRouteParams;
}

/** The half of the navigator that tells screens where they are and what they were opened with. */
export abstract class CoreRouteReader {
  protected readonly router = inject(Router);
  protected readonly contexts = inject(ChildrenOutletContexts);
  protected readonly pageParams = inject(CorePageParams);

  /** The parameter as it was given, or nothing. */
  getRouteParam<Value = string>(
    name: string,
    options: CoreRouteParamOptions = {},
  ): Value | undefined {
    const params = options.params ?? this.getRouteParams(options.route ?? this.currentRoute);

    return (params[name] ?? undefined) as Value | undefined;
  }

  /** The parameter as a number, or nothing. */
  getRouteNumberParam(name: string, options?: CoreRouteParamOptions): number | undefined {
    const value = this.getRouteParam<unknown>(name, options);
    const number = value === '' ? NaN : Number(value);

    return Number.isNaN(number) ? undefined : number;
  }

  /** The parameter as a flag, or nothing. */
  getRouteBooleanParam(name: string, options?: CoreRouteParamOptions): boolean | undefined {
    const value = this.getRouteParam<unknown>(name, options);

    return value === undefined ? undefined : !['false', '0', ''].includes(String(value));
  }

  /** A parameter that the page was opened with and that takes effect once, whatever is reloaded. Addresses can't give it. */
  takeRouteParam<Value = string>(name: string): Value | undefined {
    return this.pageParams.take(snapshotOf(this.currentRoute), name) as Value | undefined;
  }

  /** A parameter that the app has opened this page with, also after a reload. Addresses can't give it. */
  getGivenParam<Value = string>(name: string): Value | undefined {
    return this.pageParams.get(this.getCurrentPath())?.[name] as Value | undefined;
  }

  /** The parameter as it was given. Throws an error for the user when it is missing. */
  getRequiredRouteParam<Value = string>(name: string, options?: CoreRouteParamOptions): Value {
    return this.require(this.getRouteParam<Value>(name, options));
  }

  /** The parameter as a number. Throws an error for the user when it is missing. */
  getRequiredRouteNumberParam(name: string, options?: CoreRouteParamOptions): number {
    return this.require(this.getRouteNumberParam(name, options));
  }

  /** All parameters of the route: those in its path, and those it was opened with. */
  getRouteParams(route: Route): CoreRouteParams {
    return this.pageParams.read(snapshotOf(route));
  }

  /** The parameters that the route was opened with. */
  getRouteQueryParams(route: Route): CoreRouteParams {
    return this.pageParams.readGiven(snapshotOf(route));
  }

  /** The route's static data, such as `mainMenuTabRoot`. */
  getRouteData<RouteData extends Data = Data>(route: Route): RouteData {
    return snapshotOf(route).data as RouteData;
  }

  /** Whether this path is shown now. */
  isCurrent(path: string): boolean {
    return plainPath(this.router.url) === plainPath(path);
  }

  /** The path of the page shown, to which the paths of its inner pages can be added. */
  getCurrentPath(): string {
    return this.getRouteFullPath(this.currentRoute);
  }

  /**
   * The route of the page shown, if that page is of this class, or if its route has this static data. A list beside
   * its item is shown as well. Without options: the route of the page that asks while it is made.
   */
  getCurrentRoute(
    options?: { pageComponent: Type<unknown> } | { routeData: Data },
  ): ActivatedRoute | undefined {
    if (!options) {
      return this.currentRoute;
    }

    const fits = ({ outlet, route }: OutletContext) =>
      'pageComponent' in options
        ? outlet!.component instanceof options.pageComponent
        : Object.entries(options.routeData).every(
            ([name, value]) => this.getRouteData(route!)[name] === value,
          );

    return (
      shownOutlets(this.contexts).findLast(
        (context) => context.outlet?.isActivated && fits(context),
      )?.route ?? undefined
    );
  }

  /** The path at which the route's page is shown. */
  getRouteFullPath(route: Route): string {
    return pathOfRoute(snapshotOf(route)) || '/';
  }

  /** Whether the layout is a tablet's and the current path fits the pattern, where "**" is any number of segments. */
  isCurrentPathInTablet(pattern: string): boolean {
    return CoreScreen.isTablet && matchesPattern(pathOf(this.router.url), pattern);
  }

  /** The way from the current page up to one of its parents: "../../", or nothing when it isn't below that path. */
  getRelativePathToParent(path: string): string {
    return pathToParent(pathOf(this.router.url), path);
  }

  /** The route of the page that is being made or, if none is, of the innermost page shown. */
  protected get currentRoute(): ActivatedRoute {
    return shownOutlets(this.contexts).at(-1)?.route ?? this.router.routerState.root;
  }

  private require<Value>(value: Value | undefined): Value {
    if (value === undefined) {
      throw new CoreError(Translate.instant('core.cannotopenpage'));
    }

    return value;
  }
}

/** A page's own `ActivatedRoute` is a stand-in, of which only the snapshot knows its parents. */
function snapshotOf(route: Route): ActivatedRouteSnapshot {
  return route instanceof ActivatedRoute ? route.snapshot : route;
}

import { inject, Injectable } from '@angular/core';
import { ChildrenOutletContexts, Router } from '@angular/router';

import { outletOf, shownOutlets } from './framework';
import { CorePageParams, CoreRouteParams } from './page-params';
import { isWithin, MAIN_MENU_PATH, pathOf } from './paths';

/**
 * Finds the address at which a page opens. Ionic knows pages by their paths: opening a path that lives already returns
 * to that page and closes those above it. So what is to be a new page gets a path of its own.
 */
@Injectable({ providedIn: 'root' })
export class CorePageAddresses {
  private readonly contexts = inject(ChildrenOutletContexts);
  private readonly router = inject(Router);
  private readonly pageParams = inject(CorePageParams);

  /** How many pages are open at paths that may be opened on top of themselves. */
  private readonly depths = new Map<string, number>();

  /** The address for the path, whose page will find the parameters. */
  prepare(path: string, params: CoreRouteParams = {}): string {
    const given = Object.fromEntries(
      Object.entries(params).filter(([, value]) => value !== undefined && value !== null),
    );
    const hasParams = Object.keys(given).length > 0;
    // As the router writes it, which is how the page will look for its parameters.
    const fullPath = this.router.serializeUrl(
      this.router.parseUrl(this.pageParams.addToPath(pathOf(path), given)),
    );
    const ownPath = this.findOwnPath(fullPath, hasParams);

    if (hasParams) {
      this.pageParams.store(ownPath, given);
    } else if (!this.isAlive(ownPath)) {
      this.pageParams.delete(ownPath);
    }

    return ownPath + path.slice(pathOf(path).length);
  }

  increaseDepth(path: string): void {
    this.depths.set(path, (this.depths.get(path) ?? 0) + 1);
  }

  decreaseDepth(path: string): void {
    const depth = (this.depths.get(path) ?? 0) - 1;
    if (depth > 0) {
      this.depths.set(path, depth);
    } else {
      this.depths.delete(path);
    }
  }

  private findOwnPath(path: string, hasParams: boolean): string {
    if (this.depths.has(path)) {
      // "/main/home/course/5" becomes "/main/home/course/deep/5".
      const [start] = path.match(/^(\/[^/]+){3}/) ?? [path];
      return this.findFreePath((count) => start + '/deep'.repeat(count) + path.slice(start.length));
    }
    if (hasParams && !isWithin(path, MAIN_MENU_PATH)) {
      // The login screens may be opened again for another site.
      return this.findFreePath((count) => (count ? `${path};again=${count}` : path));
    }

    return path;
  }

  private findFreePath(getPath: (count: number) => string): string {
    let count = 0;
    while (this.isAlive(getPath(count))) {
      count++;
    }

    return getPath(count);
  }

  private isAlive(path: string): boolean {
    return shownOutlets(this.contexts).some((context) =>
      outletOf(context)?.stackCtrl.views.some(({ url }) => url === path),
    );
  }
}

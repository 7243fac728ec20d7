import type { Params, Route } from '@angular/router';

import { resolvePath } from './paths';

/**
 * The route data `backTo`: the page that a page belongs to, such as its list, by a path that is absolute or relative to its
 * own. "Back" leads there when the page was opened by its address. Without it, "back" leads to the first page of the tab.
 */
export type CoreWayBack = string | ((params: Params) => string | undefined);

/** A page whose address may not tell what it belongs to, and that learns it by reading. */
export interface CorePageWithOwner {
  /** What `backTo` gets beside the parameters of the address. */
  getOwnerParams(): Params | undefined;
}

/** The same route, whose page belongs to the one that is so many segments above it. */
export const withWayUp = (route: Route, steps: number): Route => ({
  ...route,
  data: { backTo: '../'.repeat(steps), ...route.data },
});

export const countSegments = (path: string) => path.split('/').length;

/** The absolute path of the page that the one at this path belongs to. */
export function followWayBack(
  backTo: CoreWayBack | undefined,
  path: string,
  params: Params,
): string | undefined {
  const way = typeof backTo === 'function' ? backTo(params) : backTo;

  return way && resolvePath(path, way);
}

import { Route, Routes, UrlMatcher, UrlSegment } from '@angular/router';

import { CoreScreen } from '@/platform/screen';
import { countSegments, withWayUp } from './way-back';

/** The same routes, which exist only while the condition holds, such as `() => CoreScreen.isTablet`. */
export function screenConditionalRoutes(routes: Routes, condition: () => boolean): Routes {
  return routes.map((route) => ({ ...route, canMatch: [condition, ...(route.canMatch ?? [])] }));
}

/** The routes of items while there is room for them beside their list: children of the page with the list. */
export const itemsBesideList = (items: Routes): Routes =>
  screenConditionalRoutes(items.map(withWayToList), () => CoreScreen.isTablet);

/** The routes of the same items while they open on top of their list: beside the route of its page, which has this path. */
export const itemsOnTopOfList = (items: Routes, listPath: string): Routes =>
  screenConditionalRoutes(
    items.map((item) => ({
      ...withWayToList(item),
      path: listPath ? `${listPath}/${item.path}` : item.path,
    })),
    () => CoreScreen.isMobile,
  );

/** An item knows how far below its list it is, and below what all items there have in common. */
function withWayToList(item: Route): Route {
  const steps = countSegments(item.path!);

  return withWayUp({ ...item, data: { stepsToItems: steps, ...item.data } }, steps);
}

/**
 * A list, and its items: they open beside it where there is room, else on top of it. The list may stand at the path "",
 * where no routes come after it.
 */
export const listRoutes = (list: Route & { path: string }, items: Routes): Routes => [
  ...itemsOnTopOfList(items, list.path),
  { ...list, children: itemsBesideList(items) },
];

/** Matches the leading segments of a path that fit the expression, and leaves the others to the route's children. */
export function buildRegExpUrlMatcher(regExp: RegExp): UrlMatcher {
  return (segments) => {
    const path = segments.map((segment) => segment.path).join('/');
    const match = path.match(regExp)?.[0];
    if (!match || !`${path}/`.startsWith(`${match}/`)) {
      return null;
    }

    return {
      consumed: segments.slice(0, match.split('/').length),
      // As a parameter, it makes the router tell "course" from "course/deep".
      posParams: { matchedPath: new UrlSegment(match, {}) },
    };
  };
}

import { Routes, UrlMatcher, UrlSegment } from '@angular/router';

/** The same routes, which exist only while the condition holds, such as `() => CoreScreen.isTablet`. */
export function screenConditionalRoutes(routes: Routes, condition: () => boolean): Routes {
  return routes.map((route) => ({ ...route, canMatch: [condition, ...(route.canMatch ?? [])] }));
}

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

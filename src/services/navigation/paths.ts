import { ActivatedRouteSnapshot } from '@angular/router';

/**
 * Addresses of pages, as texts. In "/main/home/user;userId=5/profile?x=1", "/main/home/user;userId=5/profile" is the
 * path, "home" the main-menu tab, and "userId=5" says which user the page shows.
 */
export const MAIN_MENU_PATH = '/main';
/** The screens to sign in. What they are opened with goes for all of them. */
export const LOGIN_PATH = '/login';
/** An empty page, between two accounts. */
export const LEAVING_PATH = '/leaving';

/** The path of an address: without its query. */
export function pathOf(address: string): string {
  return address.split(/[?#]/)[0];
}

/** The path at which the page of a route is shown. */
export function pathOfRoute(route: ActivatedRouteSnapshot): string {
  return route.pathFromRoot
    .flatMap(({ url }) => url)
    .map((segment) => `/${segment}`)
    .join('');
}

/** The names in a path, without the parameters that belong to them. */
export function segmentsOf(path: string): string[] {
  return pathOf(path)
    .split('/')
    .filter(Boolean)
    .map((segment) => segment.split(';')[0]);
}

/** A path without the parameters in it. */
export const plainPath = (path: string) => `/${segmentsOf(path).join('/')}`;

/** The main-menu tab in which an address lies. */
export function mainMenuTabOf(address: string): string | undefined {
  const [first, tab] = segmentsOf(address);

  return `/${first}` === MAIN_MENU_PATH ? tab : undefined;
}

/** Whether the path is the other one or lies below it. */
export function isWithin(path: string, parent: string): boolean {
  return path === parent || path.startsWith(`${parent}/`);
}

/** Follows a relative path: "../" leads one segment up, as between folders. */
export function resolvePath(current: string, path: string): string {
  if (path.startsWith('/')) {
    return path;
  }

  const steps = pathOf(path);
  const segments = pathOf(current).split('/');
  for (const step of steps.split('/')) {
    if (step === '..') {
      segments.pop();
    } else if (step && step !== '.') {
      segments.push(step);
    }
  }

  return (segments.join('/') || '/') + path.slice(steps.length);
}

/** Whether a path fits a pattern in which "**" stands for any number of segments. */
export function matchesPattern(path: string, pattern: string): boolean {
  const fits = (segments: string[], parts: string[]): boolean => {
    const [part, ...otherParts] = parts;
    if (part === undefined) {
      return !segments.length;
    }
    if (part === '**') {
      return (
        segments.some((_, index) => fits(segments.slice(index), otherParts)) || fits([], otherParts)
      );
    }

    return segments[0] === part && fits(segments.slice(1), otherParts);
  };

  return fits(segmentsOf(path), segmentsOf(pattern));
}

/** The way from a page up to one of its parents, such as "../../". Empty when the page isn't below that path. */
export function pathToParent(current: string, parent: string): string {
  const segments = segmentsOf(current);
  const parentSegments = segmentsOf(parent);
  for (let end = segments.length; end >= parentSegments.length; end--) {
    const start = end - parentSegments.length;
    if (parentSegments.every((segment, index) => segments[start + index] === segment)) {
      return '../'.repeat(segments.length - end);
    }
  }

  return '';
}

import { Injectable } from '@angular/core';
import { ActivatedRouteSnapshot, Params, UrlSegment } from '@angular/router';

import { HIDDEN, redact } from '@/services/util/redact';
import { isWithin, LOGIN_PATH, mainMenuTabOf, pathOfRoute, segmentsOf } from './paths';

const STORAGE_PREFIX = 'CorePageParams:';
const MAX_RECORDS = 100;
const MAX_TEXT_IN_ADDRESS = 40;

export type CoreRouteParams = Record<string, unknown>;

/**
 * Carries parameters to the page that a navigation opens, with their types: a course record arrives as that record.
 *
 * Numbers and short texts also become part of the page's path ("user;userId=5"). They say what the page shows, so the
 * profiles of two users are two pages, and a copied address works. Whole records are kept by path, in memory and, for a
 * reload, in `sessionStorage`.
 */
@Injectable({ providedIn: 'root' })
export class CorePageParams {
  private readonly records = new Map<string, CoreRouteParams>();

  /** The path of the page that shows what these parameters say. */
  addToPath(path: string, params: CoreRouteParams): string {
    // A tab's own page exists once, whatever it shows, and pages outside the main menu may be given private texts.
    if (!mainMenuTabOf(path) || segmentsOf(path).length < 3) {
      return path;
    }

    return addTextsToPath(
      path,
      Object.entries(params).filter(([name, value]) => isFitForAddress(name, value)),
    );
  }

  /** Keeps what the page at this path is opened with. */
  store(path: string, params: CoreRouteParams): void {
    this.records.delete(path);
    this.records.set(path, params);
    if (this.records.size > MAX_RECORDS) {
      this.delete(this.records.keys().next().value!);
    }

    try {
      const record = isWithin(path, LOGIN_PATH) ? withoutSecrets(params) : JSON.stringify(params);
      sessionStorage.setItem(STORAGE_PREFIX + path, record);
    } catch {
      // Storage is full or closed, or the record leads back to itself: only a reload will miss it.
      sessionStorage.removeItem(STORAGE_PREFIX + path);
    }
  }

  /** What the page at this path was opened with. */
  get(path: string): CoreRouteParams | undefined {
    const stored = this.records.get(path) ?? sessionStorage.getItem(STORAGE_PREFIX + path);

    return typeof stored === 'string' ? JSON.parse(stored) : (stored ?? undefined);
  }

  /** Gives a parameter that is to take effect once: a reload doesn't find it again. */
  take(route: ActivatedRouteSnapshot, name: string): unknown {
    for (const path of route.pathFromRoot.map(pathOfRoute)) {
      const record = this.get(path);
      if (record && name in record) {
        const { [name]: value, ...others } = record;
        this.store(path, others);
        return value;
      }
    }

    return undefined;
  }

  delete(path: string): void {
    this.records.delete(path);
    sessionStorage.removeItem(STORAGE_PREFIX + path);
  }

  /** All parameters of a page, those of the pages that enclose it included. The nearest ones count. */
  read(route: ActivatedRouteSnapshot): CoreRouteParams {
    const params: CoreRouteParams = {};
    for (const page of route.pathFromRoot) {
      // The router hands down what stands in the paths of outer pages.
      const outer = page.parent?.params;
      // On phones, an item and the list around it are one route, for which the router keeps only what ends its path.
      for (const { parameters } of page.url.slice(0, -1)) {
        addTexts(params, parameters);
      }
      Object.assign(params, this.get(pathOfRoute(page)));
      addTexts(params, page.params, (name) => page.params[name] !== outer?.[name]);
    }

    return addTexts(params, route.queryParams, (name) => !(name in route.params));
  }

  /** The same without those in its path. */
  readGiven(route: ActivatedRouteSnapshot): CoreRouteParams {
    const records = route.pathFromRoot.map((parent) => this.get(pathOfRoute(parent)));

    return addTexts(Object.assign({}, ...records), route.queryParams);
  }

  /** Forgets what all pages were opened with, or those below a path. */
  clear(start = ''): void {
    [...this.records.keys()]
      .concat(Object.keys(sessionStorage).map((key) => key.replace(STORAGE_PREFIX, '')))
      .filter((path) => path.startsWith(start))
      .forEach((path) => this.delete(path));
  }
}

/** Only the login screens are opened with passwords and the like. Other pages find all again. */
function withoutSecrets(params: CoreRouteParams): string {
  return JSON.stringify(redact(params), (_, value) =>
    typeof value === 'string' && value.includes(HIDDEN) ? undefined : (value as unknown),
  );
}

/** Adds the values to a path as the router writes them, which is how pages look for theirs: "user" becomes "user;userId=5". */
export function addTextsToPath(path: string, texts: [name: string, value: unknown][]): string {
  const values = Object.fromEntries(texts.map(([name, value]) => [name, String(value)]));

  return path + new UrlSegment('', values);
}

function isFitForAddress(name: string, value: unknown): boolean {
  return (
    typeof value === 'number' ||
    (typeof value === 'string' &&
      value.length > 0 &&
      value.length <= MAX_TEXT_IN_ADDRESS &&
      redact({ [name]: value })[name] === value)
  );
}

/** Adds what stands in the address, where all is text. A value that is there already with its type stays. */
function addTexts(
  params: CoreRouteParams,
  texts: Params,
  isWanted: (name: string) => boolean = () => true,
): CoreRouteParams {
  for (const [name, text] of Object.entries(texts)) {
    if (isWanted(name) && (typeof text !== 'string' || String(params[name]) !== text)) {
      params[name] = text;
    }
  }

  return params;
}

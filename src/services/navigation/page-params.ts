import { Injectable } from '@angular/core';
import { ActivatedRouteSnapshot, Params } from '@angular/router';

import { redact } from '@/services/util/redact';
import { mainMenuTabOf, pathOfRoute, segmentsOf } from './paths';

const STORAGE_PREFIX = 'CorePageParams:';
const MAX_RECORDS = 100;
const MAX_TEXT_IN_ADDRESS = 40;

export type CoreRouteParams = Record<string, unknown>;

/**
 * Carries parameters to the page that a navigation opens, with their types: a course record arrives as that record.
 *
 * Numbers and short texts also become part of the page's path ("user;userId=5"). They say what the page shows, so the
 * profiles of two users are two pages, and a copied address works. Whole records are kept by path, in memory and,
 * without secrets, in `sessionStorage` for a reload.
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

    const texts = Object.entries(params)
      .filter(([name, value]) => isFitForAddress(name, value))
      .map(([name, value]) => `;${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`);

    return path + texts.join('');
  }

  /** Keeps what the page at this path is opened with. */
  store(path: string, params: CoreRouteParams): void {
    this.records.delete(path);
    this.records.set(path, params);
    if (this.records.size > MAX_RECORDS) {
      this.delete(this.records.keys().next().value!);
    }

    try {
      sessionStorage.setItem(STORAGE_PREFIX + path, JSON.stringify(redact(params)));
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
    return addTexts(this.readGiven(route), route.params);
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
function addTexts(params: CoreRouteParams, texts: Params): CoreRouteParams {
  for (const [name, text] of Object.entries(texts)) {
    if (typeof text !== 'string' || String(params[name]) !== text) {
      params[name] = text;
    }
  }

  return params;
}

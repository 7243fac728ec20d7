import { Injectable } from '@angular/core';

import {
  BrowserWindows,
  type InAppBrowserOptions,
  type InAppBrowserWindow,
} from '@/platform/browser-windows';
import { makeSingleton } from '@/platform/singleton';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreError, CoreWSError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { SITE_CONDITIONS } from '@/services/sites/protocol.contract';
import { countryName, listCountries, type CoreCountry } from './countries';
import { isLocalFile } from './local-file';
import { formatDecimal, parseDecimal } from './numbers';
import { deepCopy, isObject } from './object';
import { debounce, throttle } from './timing';

export interface CoreMenuEntry {
  label: string;
  value: number;
}

export type CoreTreeNode<Item> = Item & { children: CoreTreeNode<Item>[] };

/** A file on this device, as `CoreFile` hands it out. */
export interface CoreLocalFile {
  name: string;
  fullPath: string;
  /** For a copy beside unsent work: the path of the temporary file that was copied. No two files have the same one. */
  from?: string;
}

/** How a phone opens a file: in its viewer, or in an app that the user picks. */
export enum OpenFileAction {
  OPEN = 'open',
  OPEN_WITH = 'open-with',
}

// Everybody needs this file, so it needs nobody: sites and dialogs come on use.
const pagesOutside = async () => (await import('./pages-outside')).PagesOutside;

/** Helpers for everybody: promises, errors, the server's flags, records and lists, numbers, and pages outside the app. */
@Injectable({ providedIn: 'root' })
export class CoreUtilsProvider {
  private readonly uniqueIds = new Map<string, number>();

  // Promises

  /** The result of the operation, or the fallback when it fails. Never fails itself. */
  ignoreErrors<Result>(operation: Promise<Result>): Promise<Result | undefined>;
  ignoreErrors<Result, Fallback>(
    operation: Promise<Result>,
    fallback: Fallback,
  ): Promise<Result | Fallback>;
  async ignoreErrors<Result>(operation: Promise<Result>, fallback?: unknown): Promise<unknown> {
    try {
      return await operation;
    } catch {
      return fallback;
    }
  }

  /** Resolves when all have resolved, and fails as soon as one fails. */
  async allPromises(operations: unknown[]): Promise<void> {
    await Promise.all(operations);
  }

  /** Resolves when all have ended, well or not. */
  async allPromisesIgnoringErrors(operations: unknown[]): Promise<void> {
    await Promise.allSettled(operations);
  }

  /** Whether the operation goes well. */
  promiseWorks(operation: Promise<unknown>): Promise<boolean> {
    return operation.then(
      () => true,
      () => false,
    );
  }

  /** The result of the operation, or a failure when it takes longer than the time. */
  async timeoutPromise<Result>(operation: Promise<Result>, milliseconds: number): Promise<Result> {
    let timer: ReturnType<typeof setTimeout>;
    const timeout = new Promise<never>((_, reject) => {
      timer = setTimeout(() => reject(new CoreError('This took too long')), milliseconds);
    });

    return Promise.race([operation, timeout]).finally(() => clearTimeout(timer));
  }

  // Errors

  /**
   * Whether a site refused what it was sent, so that sending it again won't help. False when the site wasn't reached,
   * and when it first wants something else, such as a new login: then the data is kept and sent later.
   */
  isWebServiceError(error: unknown): boolean {
    return (
      error instanceof CoreWSError &&
      !SITE_CONDITIONS.some((condition) => condition === error.errorcode)
    );
  }

  /** The error to show when data couldn't be read: unless the site refused, it tells that nothing was downloaded. */
  addDataNotDownloadedError(error: unknown, defaultMessage = ''): CoreError {
    const message = CoreErrorHelper.getErrorMessageFromError(error) ?? defaultMessage;
    if (this.isWebServiceError(error)) {
      return new CoreError(message);
    }
    const hint = Translate.instant('core.datanotdownloaded');

    return new CoreError(message ? `${message}<br><br>${hint}` : hint);
  }

  // Flags of a site come as booleans, numbers or texts. An absent one is neither true nor false.

  isTrueOrOne(value: unknown): boolean {
    return value === true || value === 1 || value === '1';
  }

  isFalseOrZero(value: unknown): boolean {
    return value === false || value === 0 || value === '0';
  }

  // Records and lists

  /** The items by the value of one of their fields. For equal values, the last item wins. */
  arrayToObject<Item extends object>(list: Item[], keyName: keyof Item): Record<string, Item> {
    return Object.fromEntries(list.map((item) => [item[keyName], item]));
  }

  /** The values of a record. */
  objectToArray<Value>(record: Record<string, Value>): Value[] {
    return Object.values(record);
  }

  /** A record made from a list of names and values. */
  objectToKeyValueMap<Item extends object, ValueName extends keyof Item>(
    list: Item[],
    keyName: keyof Item,
    valueName: ValueName,
  ): Record<string, Item[ValueName]> {
    return Object.fromEntries(list.map((item) => [item[keyName], item[valueName]]));
  }

  /** A list with one small record for each field: its name and its value. */
  objectToArrayOfObjects<KeyName extends string, ValueName extends string, Value>(
    record: Record<string, Value>,
    keyName: KeyName,
    valueName: ValueName,
  ): (Record<KeyName, string> & Record<ValueName, Value>)[] {
    return Object.entries(record).map(
      ([key, value]) =>
        ({ [keyName]: key, [valueName]: value }) as Record<KeyName, string> &
          Record<ValueName, Value>,
    );
  }

  /** A copy whose names start with the prefix. */
  prefixKeys<Value>(record: Record<string, Value>, prefix: string): Record<string, Value> {
    return Object.fromEntries(Object.entries(record).map(([key, value]) => [prefix + key, value]));
  }

  /** A deep copy of records and lists. Files, elements and functions in them stay the same ones. */
  clone<Value>(value: Value): Value {
    return deepCopy(value);
  }

  /**
   * Whether every field of `a` is as in `b`, down to a depth. Forms ask it whether anything was changed: 5 and "5" are
   * the same there, an emptied field and 0 are not, and neither are lists of different lengths.
   */
  basicLeftCompare(a: unknown, b: unknown, maxLevels = 1): boolean {
    if (!isObject(a) || !isObject(b)) {
      const values = [a ?? '', b ?? ''];
      // eslint-disable-next-line eqeqeq
      return values[0] == values[1] && !(values.includes('') && values.includes(0));
    }
    if (Array.isArray(a) && Array.isArray(b) && a.length !== b.length) {
      return false;
    }

    return (
      maxLevels < 1 ||
      Object.keys(a).every((key) => this.basicLeftCompare(a[key], b[key], maxLevels - 1))
    );
  }

  /** The list as a tree. Items whose parent has the root id stand at the top; all keep their order. */
  formatTree<Item extends object>(
    list: Item[],
    parentField = 'parent' as keyof Item,
    idField = 'id' as keyof Item,
    rootParentId: unknown = 0,
  ): CoreTreeNode<Item>[] {
    const nodes = list.map((item) => Object.assign(item, { children: [] }) as CoreTreeNode<Item>);
    const byId = new Map(nodes.map((node) => [node[idField] as unknown, node]));

    return nodes.filter((node) => {
      const isRoot = node[parentField] === rootParentId;
      if (!isRoot) {
        byId.get(node[parentField])?.children.push(node);
      }
      return isRoot;
    });
  }

  /** The names of an enumeration's members, in their order. */
  enumKeys<Enumeration extends object>(enumeration: Enumeration): (keyof Enumeration)[] {
    // Members that are numbers stand under their value too.
    return Object.keys(enumeration).filter((key) => Number.isNaN(Number(key))) as never;
  }

  /** Choices from a comma-separated list such as a scale, numbered from 1, after one for "none" with the value 0. */
  makeMenuFromList(list: string, defaultLabel?: string): CoreMenuEntry[] {
    const labels = list ? list.split(',').map((label) => label.trim()) : [];
    const entries = labels.map((label, index) => ({ label, value: index + 1 }));

    return defaultLabel === undefined ? entries : [{ label: defaultLabel, value: 0 }, ...entries];
  }

  // Numbers and countries, in the user's language

  /** The number as people write it: "7.5", or "7,5" in Indonesian. An absent one is an empty text. */
  formatFloat(value: number | string | null | undefined): string {
    const isNumber = !!String(value ?? '').trim() && !Number.isNaN(Number(value));

    return isNumber ? formatDecimal(Number(value)) : String(value ?? '');
  }

  /**
   * The number that somebody typed; false when it is none, and an empty text when nothing was typed.
   * Unless strict, words after the number are left out.
   */
  unformatFloat(text: number | string | null | undefined, strict = false): number | '' | false {
    if (typeof text === 'number') {
      return text;
    }
    const typed = text?.trim();
    if (!typed) {
      return '';
    }

    return parseDecimal(strict ? typed : typed.replace(/[^\d.,]+$/, '')) ?? false;
  }

  /** All countries, sorted by name. */
  getCountryListSorted(): CoreCountry[] {
    return listCountries();
  }

  /** The name of the country with this code. */
  getCountryName(code: string): string {
    return countryName(code);
  }

  // Calls

  /** A function that runs `callback` once, when it hasn't been called for the time. */
  debounce<Args extends unknown[]>(callback: (...args: Args) => unknown, milliseconds: number) {
    return debounce(callback, milliseconds);
  }

  /** A function that runs `callback` at most once in each period. */
  throttle<Args extends unknown[]>(callback: (...args: Args) => unknown, milliseconds: number) {
    return throttle(callback, milliseconds);
  }

  /** A number that wasn't given before for this name. */
  getUniqueId(name: string): number {
    const id = (this.uniqueIds.get(name) ?? 0) + 1;
    this.uniqueIds.set(name, id);

    return id;
  }

  // Files, and pages outside the app

  /** Whether a file lies on this device. Those of a site come as records with an address. */
  isFileEntry<File extends object>(file: File): file is File & CoreLocalFile {
    return isLocalFile(file);
  }

  /** The type of the file at an address, as its server tells it. */
  async getMimeTypeFromUrl(url: string): Promise<string> {
    return (await import('./mime-type')).fetchMimeType(url);
  }

  /** Opens the address in the system's browser, after a notice unless `showBrowserWarning` is false. */
  async openInBrowser(url: string, options: { showBrowserWarning?: boolean } = {}): Promise<void> {
    await (await pagesOutside()).openInBrowser(url, options.showBrowserWarning ?? true);
  }

  /** Sends fields to a page, which opens in the system's browser. For what must not stand in an address. */
  async postInBrowser(url: string, fields: Record<string, string>): Promise<void> {
    await (await pagesOutside()).postInBrowser(url, fields);
  }

  /** Opens the address in the in-app browser. What happens there comes as `IAB_...` events. */
  async openInApp(url: string, options?: InAppBrowserOptions): Promise<void> {
    await (await pagesOutside()).openInApp(url, options);
  }

  /** The in-app browser, while it is open. */
  getInAppBrowserInstance(): InAppBrowserWindow | undefined {
    return BrowserWindows.inApp;
  }

  closeInAppBrowser(): void {
    BrowserWindows.inApp?.close();
  }

  /** Opens a file of this device in the platform's viewer. Browsers have only one way to do so. */
  async openFile(url: string, _options?: { iOSOpenFileAction?: OpenFileAction }): Promise<void> {
    await (await pagesOutside()).openFile(url);
  }
}

export const CoreUtils = makeSingleton(CoreUtilsProvider);

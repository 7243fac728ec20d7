import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';

/** Helpers for records. */
@Injectable({ providedIn: 'root' })
export class CoreObjectProvider {
  /** A copy without the fields that have no value. */
  withoutUndefined<Data extends object>(record: Data): Data {
    return Object.fromEntries(
      Object.entries(record).filter(([, value]) => value !== undefined),
    ) as Data;
  }

  /** Whether two values are the same all the way down. A field that holds `undefined` equals an absent one. */
  deepEquals(a: unknown, b: unknown): boolean {
    if (!isObject(a) || !isObject(b)) {
      return Object.is(a, b);
    }
    if (a === b) {
      return true;
    }
    if (Object.getPrototypeOf(a) !== Object.getPrototypeOf(b) || !hasOnlyFields(a)) {
      return a instanceof Date && b instanceof Date && a.getTime() === b.getTime();
    }

    if (Array.isArray(a) && Array.isArray(b) && a.length !== b.length) {
      return false;
    }

    return Object.keys({ ...a, ...b }).every((key) => this.deepEquals(a[key], b[key]));
  }

  /** Takes a field out of the record and answers its value. */
  consumeKey<Data extends object, Key extends keyof Data>(record: Data, key: Key): Data[Key] {
    const value = record[key];
    delete record[key];

    return value;
  }
}

export const CoreObject = makeSingleton(CoreObjectProvider);

/** A deep copy of lists and records. Other objects (files, elements, services) are what they are, so they are shared. */
export function deepCopy<Value>(value: Value, copies = new Map<object, object>()): Value {
  if (value instanceof Date) {
    return new Date(value) as Value;
  }
  if (!isObject(value) || !hasOnlyFields(value)) {
    return value;
  }
  const known = copies.get(value);
  if (known) {
    return known as Value;
  }
  const copy = (Array.isArray(value) ? [] : {}) as Record<string, unknown>;
  copies.set(value, copy);
  for (const [key, item] of Object.entries(value)) {
    copy[key] = deepCopy(item, copies);
  }

  return copy as Value;
}

export function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}

/** Lists and plain records: all that they are lies in their fields. */
function hasOnlyFields(value: object): boolean {
  const prototype = Object.getPrototypeOf(value);

  return Array.isArray(value) || prototype === null || prototype === Object.prototype;
}

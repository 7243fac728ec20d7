import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreError } from '@/services/errors/errors';

/** Where files may lie. Nothing outside is read, written or deleted. */
const ROOTS = [/^tmp(\/|$)/, /^sites(\/[\w-]+(\/(pool|offline|shared)(\/|$)|$)|$)/];

/** Longer names are refused by some devices. In bytes, with room for a number. */
const LONGEST_NAME = 200;

/** Puts paths together. */
@Injectable({ providedIn: 'root' })
export class CoreFilePathsProvider {
  /** Both pieces with one "/" between them. */
  concatenatePaths(first: string, second: string): string {
    return first && second
      ? `${first.replace(/\/+$/, '')}/${second.replace(/^\/+/, '')}`
      : first || second;
  }
}

export const CoreFilePaths = makeSingleton(CoreFilePathsProvider);

/** Whether a file can have this name: one that leads nowhere else. */
export function isFileName(name: string): boolean {
  return !!name.trim() && !/[/\\\p{Cc}]/u.test(name) && !/^\.{1,2}$/.test(name.trim());
}

/** A name that a file can have, as near as possible to one from outside. */
export function toFileName(name: string): string {
  const letters = [...name.replace(/[/\\\p{Cc}]/gu, '_').trim()];
  while (new TextEncoder().encode(letters.join('')).length > LONGEST_NAME) {
    // Not at the end, where the extension stands.
    letters.splice(-20, 1);
  }
  const safe = letters.join('');

  return isFileName(safe) ? safe : `_${safe.replace(/\./g, '_')}`;
}

/** The names that lead to a file or a folder. Refuses every path out of the app's own folders. */
export function splitPath(path: string): string[] {
  const names = path.split('/').filter(Boolean);
  if (!names.every(isFileName) || !ROOTS.some((root) => root.test(names.join('/')))) {
    throw new CoreError(`"${path}" is no path of the app's files`);
  }

  return names;
}

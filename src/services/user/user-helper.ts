import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreUtils } from '@/services/util/utils';
import { currentLocale } from '@/services/util/numbers';
import { CoreUser } from './user';
import type { CoreUserRole } from './user.contract';

export interface CoreUserNameParts {
  firstname?: string;
  lastname?: string;
  fullname?: string;
  /** Where to look for the name when it isn't given. */
  userId?: number;
}

/** How people are named. */
@Injectable({ providedIn: 'root' })
export class CoreUserHelperProvider {
  /** The names of the roles, as a list in the user's language. */
  formatRoleList(roles: CoreUserRole[] = []): string {
    const names = roles.map(({ name, shortname }) => name || shortname);

    return new Intl.ListFormat(currentLocale(), { type: 'unit' }).format(names);
  }

  /** Old sites number their time zones by the hours from UTC: "5.5" becomes "UTC+05:30". Names stay. */
  translateLegacyTimezone(timezone: string): string {
    const hours = Number(timezone);
    if (!timezone.trim() || !(Math.abs(hours) <= 14)) {
      return timezone;
    }
    const minutes = Math.round(Math.abs(hours) * 60);
    const time = [Math.floor(minutes / 60), minutes % 60]
      .map((part) => String(part).padStart(2, '0'))
      .join(':');

    return minutes ? `UTC${hours < 0 ? '-' : '+'}${time}` : 'UTC';
  }

  /** One or two letters for somebody without a picture, in the order of their name; empty when they have none. */
  async getUserInitialsFromParts(parts: CoreUserNameParts): Promise<string> {
    const { userId } = parts;
    const isNamed = !!(parts.firstname || parts.lastname || parts.fullname);
    const names =
      isNamed || !userId
        ? parts
        : await CoreUtils.ignoreErrors(CoreUser.getProfile(userId, undefined, true), parts);

    return initialsOf(names);
  }
}

export const CoreUserHelper = makeSingleton(CoreUserHelperProvider);

function initialsOf({ firstname = '', lastname = '', fullname = '' }: CoreUserNameParts): string {
  const words = (fullname || firstname || lastname).trim().split(/\s+/);
  const names =
    firstname && lastname
      ? // In some countries the family name comes first.
        [firstname, lastname].sort((a, b) => fullname.indexOf(a) - fullname.indexOf(b))
      : [...new Set([words[0], words.at(-1)!])];

  return names.map(firstLetter).join('').toLocaleUpperCase(currentLocale());
}

/** The first letter with all signs that belong to it, as in "é" or "क्षि". */
function firstLetter(name: string): string {
  const start = name.search(/[\p{L}\p{N}]/u);
  const [letter] = start < 0 ? [] : new Intl.Segmenter().segment(name.slice(start));

  return letter?.segment ?? '';
}

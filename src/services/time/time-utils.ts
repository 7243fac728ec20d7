import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { Translate } from '@/services/lang/translate';
import { dayjs } from './dayjs';

/** The parts of a server's date format, in the date library's letters. */
const FORMAT_PARTS: Record<string, string> = {
  a: 'ddd',
  A: 'dddd',
  b: 'MMM',
  B: 'MMMM',
  c: 'LLL',
  d: 'DD',
  D: 'MM/DD/YY',
  e: 'D',
  F: 'YYYY-MM-DD',
  h: 'MMM',
  H: 'HH',
  I: 'hh',
  k: 'H',
  l: 'h',
  m: 'MM',
  M: 'mm',
  n: ' ',
  p: 'A',
  P: 'a',
  r: 'hh:mm:ss A',
  R: 'HH:mm',
  S: 'ss',
  t: ' ',
  T: 'HH:mm:ss',
  w: 'd',
  x: 'L',
  X: 'LTS',
  y: 'YY',
  Y: 'YYYY',
  z: 'ZZ',
  Z: 'Z',
  '%': '%',
};

/** The library doesn't know all languages, and then stays with the one before: like texts, their dates come in the default one. */
function useDatesOf(language: string | null): void {
  for (const code of ['en', CoreConstants.CONFIG.default_lang, language]) {
    dayjs.locale(code ?? undefined);
  }
}

/** Times and dates, in the user's language and time zone. Sites give times in seconds, most methods take milliseconds. */
@Injectable({ providedIn: 'root' })
export class CoreTimeUtilsProvider {
  constructor() {
    const translate = inject(TranslateService);
    useDatesOf(translate.getCurrentLang());
    translate.onLangChange.subscribe(({ lang }) => useDatesOf(lang));
  }

  /** The current time in milliseconds. */
  now(): number {
    return Date.now();
  }

  /** The current time in whole seconds, as sites count it. */
  timestamp(): number {
    return Math.floor(this.now() / 1000);
  }

  /** The date as people write it, in the format of a text such as "core.strftimedaydate". */
  userDate(milliseconds: number, formatKey = 'core.strftimedatetime'): string {
    return this.formatDate(milliseconds, this.convertServerFormat(Translate.instant(formatKey)));
  }

  /** The date in a format of the date library, such as "LLL Z". */
  formatDate(milliseconds: number, format: string): string {
    return dayjs(milliseconds).format(format);
  }

  /** Turns a server's format ("%d %B, %H:%M") into the date library's ("DD MMMM, HH:mm"). */
  convertServerFormat(format: string): string {
    // "PM" stays on the line of its time.
    const unbroken = format.replace(/ (?=%p)/i, '\u00a0');

    return unbroken.replace(/%([-_^#])?(.)|[a-z]+/gi, (text, flag?: string, part?: string) => {
      if (!part) {
        return `[${text}]`;
      }
      const letters = FORMAT_PARTS[part] ?? '';
      // "%-d" is the day without a leading zero.
      return flag === '-' && letters.length === 2 ? letters[0] : letters;
    });
  }

  /** The text that date and time fields take. Without a time, the current one. */
  toDatetimeFormat(milliseconds = this.now()): string {
    return this.formatDate(milliseconds, 'YYYY-MM-DDTHH:mm:ss');
  }

  /** The earliest date that date and time fields offer: sites count their time from then on. */
  getDatetimeDefaultMin(): string {
    return '1970-01-01T00:00:00';
  }

  /** The latest date that date and time fields offer. */
  getDatetimeDefaultMax(): string {
    return this.toDatetimeFormat(dayjs(this.now()).add(20, 'year').endOf('year').valueOf());
  }

  /** The start of the day in which a time lies, both in seconds. */
  getMidnightForTimestamp(seconds = this.timestamp()): number {
    return dayjs(seconds * 1000)
      .startOf('day')
      .unix();
  }
}

export const CoreTimeUtils = makeSingleton(CoreTimeUtilsProvider);

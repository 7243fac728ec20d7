/*
 * Checks how dates are written in English and Indonesian, how a server's format is translated, and
 * how spans of time become words. Tests that depend on a language go through useLanguage, which
 * loads the texts and then switches, so that the dates follow. The locale of the date library
 * outlives a single test, hence the reset after each.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';

import { type CoreAppConfig, CoreConstants } from '@/services/constants';
import en from './lang/en.json';
import id from './lang/id.json';
import { dayjs } from './dayjs';
import { CoreTimeHelper } from './time-helper';
import { CoreTimeUtils, CoreTimeUtilsProvider } from './time-utils';

const AFTERNOON = new Date(2026, 2, 3, 14, 5, 9).getTime();

async function useLanguage(code: 'en' | 'id'): Promise<void> {
  const translate = TestBed.inject(TranslateService);
  translate.setTranslation(code, code === 'en' ? en : id);
  // Creating the provider before the switch lets its subscription to onLangChange carry the new
  // language to the date library.
  TestBed.inject(CoreTimeUtilsProvider);
  translate.use(code);
  document.documentElement.lang = code;
}

beforeEach(() => {
  CoreConstants.CONFIG = { default_lang: 'en' } as CoreAppConfig;
});
afterEach(() => {
  dayjs.locale('en');
  document.documentElement.lang = '';
  vi.useRealTimers();
});

describe('CoreTimeUtils', () => {
  it.each([
    ['core.strftimedaydate', 'Tuesday, 3 March 2026', 'Selasa, 3 Maret 2026'],
    ['core.strftimedatetime', '3 Mar 2026, 2:05\u00a0PM', '3 Mar 2026, 14.05'],
    ['core.strftimedatefullshort', '3 Mar 2026', '3 Mar 2026'],
    ['core.strftimemonthyear', 'March 2026', 'Maret 2026'],
    ['core.strftimetime', '2:05\u00a0PM', '14.05'],
  ])('writes %s as people do', async (key, english, indonesian) => {
    await useLanguage('en');
    expect(CoreTimeUtils.userDate(AFTERNOON, key)).toBe(english);
    await useLanguage('id');
    expect(CoreTimeUtils.userDate(AFTERNOON, key)).toBe(indonesian);
  });

  // A switch sets "en", then the default language, then the wanted one. "su" changes nothing, so
  // English stays; without the steps before it the day would still be "Selasa".
  it('writes dates in the default language where the library lacks one', async () => {
    await useLanguage('id');
    TestBed.inject(TranslateService).use('su');
    expect(CoreTimeUtils.formatDate(AFTERNOON, 'dddd')).toBe('Tuesday');
  });

  // Words are put in brackets, or the letters of "pukul" would be read as a format. "%-d" shortens
  // "DD" to "D", and the unknown "%q" leaves nothing but the space before it.
  it.each([
    ['%A, %d %B %Y, %I:%M %p', 'Tuesday, 03 March 2026, 02:05\u00a0PM'],
    ['%-d.%m.%y pukul %R 100%%', '3.03.26 pukul 14:05 100%'],
    ['%d de %B a %q', '03 de March a '],
  ])('understands the format "%s" of a server', (format, expected) => {
    expect(CoreTimeUtils.formatDate(AFTERNOON, CoreTimeUtils.convertServerFormat(format))).toBe(
      expected,
    );
  });

  it('counts from a clock that can be moved', () => {
    // The extra 999 ms must vanish, as whole seconds are rounded down.
    vi.useFakeTimers({ now: AFTERNOON + 999 });

    expect(CoreTimeUtils.timestamp()).toBe(AFTERNOON / 1000);
    expect(CoreTimeUtils.toDatetimeFormat()).toBe('2026-03-03T14:05:09');
    expect(CoreTimeUtils.getDatetimeDefaultMax()).toBe('2046-12-31T23:59:59');
    expect(CoreTimeUtils.getMidnightForTimestamp(AFTERNOON / 1000)).toBe(
      new Date(2026, 2, 3).getTime() / 1000,
    );
  });
});

describe('CoreTimeHelper', () => {
  // At most two units are named: 90061 is a day, an hour, a minute and a second, and ends after
  // the hour. 3601 loses its second, as the minutes between are zero. Fractions and the sign are
  // dropped.
  it.each([
    [0, '0 seconds', '0 detik'],
    [59.9, '59 seconds', '59 detik'],
    [5400, '1 hour 30 minutes', '1 jam 30 menit'],
    [-86_400, '1 day', '1 hari'],
    [90_061, '1 day 1 hour', '1 hari 1 jam'],
    [3601, '1 hour', '1 jam'],
    [366 * 86_400, '1 year 1 day', '1 tahun 1 hari'],
  ])('says %d seconds in words', async (seconds, english, indonesian) => {
    await useLanguage('en');
    expect(CoreTimeHelper.formatTime(seconds)).toBe(english);
    await useLanguage('id');
    expect(CoreTimeHelper.formatTime(seconds)).toBe(indonesian);
  });

  it('runs a function once', () => {
    const log = vi.fn((page: string) => page);
    const logOnce = CoreTimeHelper.once(log);

    expect([logOnce('a'), logOnce('b')]).toEqual(['a', 'a']);
    expect(log).toHaveBeenCalledTimes(1);
  });
});

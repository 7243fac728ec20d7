import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';

import en from '@/services/time/lang/en.json';
import { CoreDateDayOrTimePipe } from './date-day-or-time';
import { CoreFormatDatePipe } from './format-date';
import { CoreSecondsToHMSPipe } from './seconds-to-hms';
import { CoreTimeAgoPipe } from './time-ago';

// Nowhere are clocks changed in the weeks around it.
const NOW = new Date(2026, 5, 11, 16, 0).getTime();
const HOUR = 3600;

beforeEach(() => {
  vi.useFakeTimers({ now: NOW, toFake: ['Date'] });
  const translate = TestBed.inject(TranslateService);
  translate.setTranslation('en', en);
  translate.use('en');
});

afterEach(() => vi.useRealTimers());

it.each([
  [3725, true, '01:02:05'],
  [3725, false, '02:05'],
  [-5, true, '00:00:00'],
  [null, true, '00:00:00'],
  [59.9, true, '00:00:59'],
  ['90 seconds', true, '00:01:30'],
  ['soon', true, 'soon'],
])('shows %s seconds as a clock, with hours: %s', (value, showHours, expected) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  expect(new CoreSecondsToHMSPipe().transform(value, showHours)).toBe(expected);
});

it.each([
  [-HOUR, '3:00\u00a0PM'],
  [-24 * HOUR, 'Wed, 4:00\u00a0PM'],
  [-6 * 24 * HOUR, 'Fri, 4:00\u00a0PM'],
  [-30 * 24 * HOUR, '12 May 2026'],
  [24 * HOUR, 'Fri, 4:00\u00a0PM'],
])('says shortly when something happened: %d seconds from now', (seconds, expected) => {
  expect(new CoreDateDayOrTimePipe().transform(NOW / 1000 + seconds)).toBe(expected);
});

it('writes dates and distances', () => {
  const date = new CoreFormatDatePipe();
  expect(date.transform(NOW, 'strftimetime')).toBe('4:00\u00a0PM');
  expect(date.transform(NOW, 'YYYY', false)).toBe('2026');
  expect(new CoreTimeAgoPipe().transform(NOW / 1000 - 5 * HOUR)).toBe('5 hours ago');
});

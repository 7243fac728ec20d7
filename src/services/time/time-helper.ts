import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { currentLocale } from '@/services/util/numbers';

const UNITS: [unit: string, seconds: number][] = [
  ['year', CoreConstants.SECONDS_YEAR],
  ['day', CoreConstants.SECONDS_DAY],
  ['hour', CoreConstants.SECONDS_HOUR],
  ['minute', CoreConstants.SECONDS_MINUTE],
  ['second', 1],
];

/** Durations, and things that happen once. */
@Injectable({ providedIn: 'root' })
export class CoreTimeHelperProvider {
  /** The duration in the user's words: its largest unit and the next one, as in "1 hour 30 minutes". */
  formatTime(seconds: number): string {
    const duration = Math.floor(Math.abs(seconds));
    const largest = UNITS.findIndex(([, length]) => duration >= length);
    if (largest < 0) {
      return this.formatUnit(0, 'second');
    }

    let rest = duration;
    return UNITS.slice(largest, largest + 2)
      .flatMap(([unit, length]) => {
        const count = Math.floor(rest / length);
        rest %= length;
        return count ? [this.formatUnit(count, unit)] : [];
      })
      .join(' ');
  }

  /** A function that runs the given one at its first call, and answers the same ever after. */
  once<Args extends unknown[], Result>(
    callback: (...args: Args) => Result,
  ): (...args: Args) => Result {
    let done: { result: Result } | undefined;

    return (...args) => (done ??= { result: callback(...args) }).result;
  }

  private formatUnit(count: number, unit: string): string {
    return new Intl.NumberFormat(currentLocale(), {
      style: 'unit',
      unit,
      unitDisplay: 'long',
    }).format(count);
  }
}

export const CoreTimeHelper = makeSingleton(CoreTimeHelperProvider);

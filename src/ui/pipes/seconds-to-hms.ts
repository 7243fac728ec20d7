import { Pipe, PipeTransform } from '@angular/core';

import { CoreText } from '@/services/text/text';
import { readNumber } from './read-number';

/** A number of seconds as on a clock: "01:02:05", or "02:05" without the hours. */
@Pipe({ name: 'coreSecondsToHMS' })
export class CoreSecondsToHMSPipe implements PipeTransform {
  transform(value: number | string | null | undefined, showHours = true): string {
    const number = readNumber(value ?? 0, 'CoreSecondsToHMSPipe');
    if (number === undefined) {
      return String(value);
    }

    const seconds = Math.floor(Math.max(0, number || 0));
    const parts = [Math.floor(seconds / 3600), Math.floor((seconds % 3600) / 60), seconds % 60];

    return parts
      .slice(showHours ? 0 : 1)
      .map((part) => CoreText.twoDigits(part))
      .join(':');
  }
}

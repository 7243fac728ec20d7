import { Pipe, PipeTransform } from '@angular/core';

import { CoreTimeHelper } from '@/services/time/time-helper';
import { readNumber } from './read-number';

/** A number of seconds in words: "1 hour 30 minutes". */
@Pipe({ name: 'coreDuration' })
export class CoreDurationPipe implements PipeTransform {
  transform(value: number | string): string {
    const seconds = readNumber(value, 'CoreDurationPipe');

    return seconds === undefined ? String(value) : CoreTimeHelper.formatTime(seconds);
  }
}

import { Pipe, PipeTransform } from '@angular/core';

import { CoreTimeUtils } from '@/services/time/time-utils';
import { readNumber } from './read-number';

/**
 * A time in milliseconds as a date: `time | coreFormatDate: 'strftimedatetime'`. The format is one of the app's date
 * formats by name. With a third value of false it is one of the date library, such as "LLL Z".
 */
@Pipe({ name: 'coreFormatDate' })
export class CoreFormatDatePipe implements PipeTransform {
  transform(value: number | string, format = 'strftimedatetime', isName = true): string {
    const milliseconds = readNumber(value, 'CoreFormatDatePipe');
    if (milliseconds === undefined) {
      return String(value);
    }

    return isName
      ? CoreTimeUtils.userDate(milliseconds, format.replace(/^(?=strf|df)/, 'core.'))
      : CoreTimeUtils.formatDate(milliseconds, format);
  }
}

import { Pipe, PipeTransform } from '@angular/core';

import { Translate } from '@/services/lang/translate';
import { CoreTimeHelper } from '@/services/time/time-helper';
import { CoreFormatDatePipe } from './format-date';

/**
 * A date of something in a course, in seconds. In courses in which everybody begins on a day of their own, it also says how
 * long after the beginning it is: `time | coreDateInCourse: beginning`.
 */
@Pipe({ name: 'coreDateInCourse' })
export class CoreDateInCoursePipe implements PipeTransform {
  transform(time: number, courseStart?: number): string {
    const date = new CoreFormatDatePipe().transform(time * 1000, 'strftimedatetime');
    if (!courseStart || time === courseStart) {
      return date;
    }

    return Translate.instant(`core.${time > courseStart ? 'after' : 'before'}coursestart`, {
      date,
      time: CoreTimeHelper.formatTime(time - courseStart),
    });
  }
}

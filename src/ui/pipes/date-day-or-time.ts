import { Pipe, PipeTransform } from '@angular/core';
import calendar from 'dayjs/plugin/calendar';

import { Translate } from '@/services/lang/translate';
import { dayjs } from '@/services/time/dayjs';
import { CorePresent } from '@/services/time/present';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { readNumber } from './read-number';
import { remembered } from './remembered';

dayjs.extend(calendar);

/** When something happened (in seconds), as short as lists want it: the time today, the weekday this week, else the date. */
@Pipe({ name: 'coreDateDayOrTime', pure: false })
export class CoreDateDayOrTimePipe implements PipeTransform {
  private readonly write = remembered(describe);

  transform(value: number | string): string {
    return this.write(value, CorePresent.today());
  }
}

function describe(value: number | string): string {
  const seconds = readNumber(value, 'CoreDateDayOrTimePipe');
  if (seconds === undefined) {
    return String(value);
  }

  const weekday = Translate.instant('core.dflastweekdate');
  const serverFormat = (key: string) => CoreTimeUtils.convertServerFormat(Translate.instant(key));
  // These come first: the service gives the library its language.
  const formats = {
    sameDay: serverFormat('core.strftimetime'),
    lastDay: weekday,
    lastWeek: weekday,
    // The library's own words for these are English only.
    nextDay: weekday,
    nextWeek: weekday,
    sameElse: serverFormat('core.strftimedatefullshort'),
  };

  return dayjs(seconds * 1000).calendar(null, formats);
}

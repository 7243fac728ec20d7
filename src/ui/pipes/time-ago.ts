import { Pipe, PipeTransform } from '@angular/core';
import relativeTime from 'dayjs/plugin/relativeTime';

import { Translate } from '@/services/lang/translate';
import { dayjs } from '@/services/time/dayjs';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { readNumber } from './read-number';

dayjs.extend(relativeTime);

/** How long ago a time (in seconds) is: "5 minutes ago". */
@Pipe({ name: 'coreTimeAgo' })
export class CoreTimeAgoPipe implements PipeTransform {
  transform(value: number | string): string {
    const seconds = readNumber(value, 'CoreTimeAgoPipe');
    if (seconds === undefined) {
      return String(value);
    }
    // First, since this service has dates speak the user's language.
    const now = CoreTimeUtils.now();

    return Translate.instant('core.ago', { $a: dayjs(seconds * 1000).from(now, true) });
  }
}

import { Pipe, PipeTransform } from '@angular/core';
import relativeTime from 'dayjs/plugin/relativeTime';

import { Translate } from '@/services/lang/translate';
import { dayjs } from '@/services/time/dayjs';
import { CorePresent } from '@/services/time/present';
import { readNumber } from './read-number';
import { remembered } from './remembered';

dayjs.extend(relativeTime);

/** How long ago a time (in seconds) is: "5 minutes ago". */
@Pipe({ name: 'coreTimeAgo', pure: false })
export class CoreTimeAgoPipe implements PipeTransform {
  private readonly write = remembered(describe);

  transform(value: number | string): string {
    return this.write(value, CorePresent.now());
  }
}

function describe(value: number | string, now: number): string {
  const seconds = readNumber(value, 'CoreTimeAgoPipe');

  return seconds === undefined
    ? String(value)
    : Translate.instant('core.ago', { $a: dayjs(seconds * 1000).from(now, true) });
}

import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { LastingStorage } from '@/platform/lasting-storage';
import { CoreFormatDatePipe } from '../pipes/format-date';

/** The last whole day before the browser may delete it, from now on in milliseconds. */
const SAFE = 6 * 86_400_000;

/** Says with unsent work by when it has to be sent, where the browser may delete it one day. */
@Component({
  selector: 'core-kept-until',
  template: `
    @if (lastsAWeek()) {
      {{ 'core.keptuntil' | translate: { $a: end | coreFormatDate: 'strftimedayshort' } }}
    }
  `,
  styles: `
    :host {
      display: block;
      color: var(--text-quiet);
      font-size: var(--text-small);
    }
    :host:empty {
      display: none;
    }
  `,
  imports: [CoreFormatDatePipe, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreKeptUntilComponent {
  protected readonly lastsAWeek = LastingStorage.lastsAWeek;
  protected readonly end = Date.now() + SAFE;
}

import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreSites } from '@/services/sites/sites';
import { CoreDurationPipe } from '@/ui/pipes/duration';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreTimerComponent } from '@/ui/timer/timer';
import type { WorkRead, WorkState } from './state';

/** When somebody's work is due, how much time is left, and when it was changed. */
@Component({
  selector: 'addon-mod-assign-facts',
  templateUrl: './facts.html',
  styleUrl: './facts.scss',
  imports: [CoreDurationPipe, CoreFormatDatePipe, CoreTimerComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModAssignFactsComponent {
  readonly work = input.required<WorkRead & { state: WorkState }>();
  readonly isReview = input(false);
  /** "2 out of 3". */
  readonly attempts = input('');

  readonly timeUp = output();

  /** Older sites don't send them with the module. */
  protected readonly showDates =
    !CoreSites.getRequiredCurrentSite().isVersionGreaterEqualThan('3.11');
}

import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import type { AddonModScormAttempt } from '../scorm-helper';
import type { AddonModScormRecord } from '../scorm-service';

/** How often somebody has gone through a package, and what counts of it. */
@Component({
  selector: 'addon-mod-scorm-attempt-list',
  template: `
    <h2>{{ 'addon.mod_scorm.attempts' | translate }}</h2>
    @if (scorm().finalgrade !== undefined) {
      <p>
        {{ 'addon.mod_scorm.yourgrade' | translate }}
        <strong>{{ scorm().finalgrade }}</strong> / {{ scorm().maxgrade }}
      </p>
    }
    @for (attempt of newestFirst(); track attempt.key) {
      <div class="attempt">
        <span>
          {{ 'addon.mod_scorm.attemptnumber' | translate: { $a: attempt.num } }}
          <small>{{ attempt.begun * 1000 | coreFormatDate }}</small>
        </span>
        @if (attempt.isUnsent) {
          <core-not-sent [of]="attempt" />
        } @else if (attempt.grade !== undefined) {
          <strong>{{ attempt.grade }}</strong>
        }
      </div>
    } @empty {
      <p class="text-quiet">{{ 'addon.mod_scorm.noattempts' | translate }}</p>
    }
    @if (scorm().maxattempt; as allowed) {
      <p class="text-quiet">{{ 'addon.mod_scorm.attemptsallowed' | translate: { $a: allowed } }}</p>
    }
    @if (scorm().maxattempt !== 1 && attempts().length > 1) {
      <p class="text-quiet">{{ 'addon.mod_scorm.' + scorm().grademethod | translate }}</p>
    }
  `,
  styles: `
    h2 {
      margin: 0 0 var(--space-2);
    }
    p {
      margin: var(--space-2) 0 0;
    }
    .attempt {
      padding-block: var(--space-2);
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: var(--space-3);
      min-height: var(--target);
      border-block-end: var(--hairline);
    }
    small {
      display: block;
      color: var(--text-quiet);
      font-size: var(--text-small);
    }
  `,
  imports: [CoreFormatDatePipe, CoreNotSentComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModScormAttemptListComponent {
  readonly scorm = input.required<AddonModScormRecord>();
  readonly attempts = input.required<AddonModScormAttempt[]>();

  protected readonly newestFirst = computed(() => this.attempts().toReversed());
}

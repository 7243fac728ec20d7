/*
 * Lays attempts out as grid rows under a heading, and hands the tapped attempt to the parent,
 * which decides where to go. Heading and rows repeat the same seven cells, so a column has to be
 * added or removed in both, and in the grid's column templates too. Below 768 pixels the three
 * cells marked wide vanish and four columns remain; the score cell then carries the maximum
 * itself, such as "7 / 8". The heading is hidden from screen readers, so each row names its
 * attempt in words of its own.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import type { AddonModH5PActivityAttempt } from '../h5pactivity-service';
import { AddonModH5PActivityOutcomeComponent } from './outcome';

/** Some attempts of a person. A tap opens one. */
@Component({
  selector: 'addon-mod-h5pactivity-attempt-list',
  template: `
    <div class="columns heading" aria-hidden="true">
      <span>#</span>
      <span>{{ 'core.date' | translate }}</span>
      <span>{{ 'addon.mod_h5pactivity.score' | translate }}</span>
      <span class="wide">{{ 'addon.mod_h5pactivity.maxscore' | translate }}</span>
      <span class="wide">{{ 'addon.mod_h5pactivity.duration' | translate }}</span>
      <span class="wide">{{ 'addon.mod_h5pactivity.completion' | translate }}</span>
      <span>{{ 'addon.mod_h5pactivity.outcome' | translate }}</span>
    </div>
    @for (attempt of attempts(); track attempt.id) {
      <ion-item button detail (click)="choose.emit(attempt)">
        <div class="columns">
          <span>
            <span class="sr-only">{{
              'addon.mod_h5pactivity.viewattempt' | translate: { $a: attempt.attempt }
            }}</span>
            <span aria-hidden="true">{{ attempt.attempt }}</span>
          </span>
          <span>{{ attempt.timemodified | coreFormatDate: 'strftimedatetimeshort' }}</span>
          <span
            >{{ attempt.rawscore }}<span class="narrow"> / {{ attempt.maxscore }}</span></span
          >
          <span class="wide">{{ attempt.maxscore }}</span>
          <span class="wide">{{ attempt.durationReadable }}</span>
          <span class="wide">
            <ion-icon
              role="img"
              [name]="attempt.completion ? 'fas-circle-check' : 'far-circle'"
              [attr.aria-label]="
                'addon.mod_h5pactivity.' +
                  (attempt.completion ? 'attempt_completion_yes' : 'attempt_completion_no')
                  | translate
              "
            />
          </span>
          <addon-mod-h5pactivity-outcome iconOnly [success]="attempt.success" />
        </div>
      </ion-item>
    }
  `,
  styles: `
    .columns {
      flex: 1;
      display: grid;
      grid-template-columns: 1fr 5fr 3fr 2fr;
      align-items: center;
      gap: var(--space-2);
      padding-block: var(--space-2);

      > :not(:first-child) {
        text-align: center;
      }
    }
    .heading {
      padding-inline: var(--row-inset) calc(var(--row-inset) + var(--space-8));
      font-size: var(--text-small);
      font-weight: var(--weight-strong);
    }
    .wide {
      display: none;
    }
    @media (min-width: 768px) {
      .columns {
        grid-template-columns: 1fr 4fr 2fr 2fr 3fr 2fr 2fr;
      }
      .wide {
        display: revert;
      }
      .narrow {
        display: none;
      }
    }
  `,
  imports: [
    AddonModH5PActivityOutcomeComponent,
    CoreFormatDatePipe,
    IonIcon,
    IonItem,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModH5PActivityAttemptListComponent {
  /**
   * Shown in the order given, without sorting. Rows are tracked by id, so ids have to be unique
   * within the list. An empty list still leaves the heading on the page, so a parent that wants a
   * message instead has to leave this component out.
   */
  readonly attempts = input.required<AddonModH5PActivityAttempt[]>();

  /**
   * Emits the whole attempt, not just its id; nothing is opened here. The user page's openAttempt
   * takes such an attempt and needs only the id.
   */
  readonly choose = output<AddonModH5PActivityAttempt>();
}

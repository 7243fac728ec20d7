/*
 * Shows the name of a grade as a badge, green for proficient and red otherwise, which includes a
 * proficiency that is not set.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';

import type { AddonCompetencyRating } from './competency.contract';

/** How well somebody does something. The colour says whether that is enough. */
@Component({
  selector: 'addon-competency-rating',
  template: `
    @if (rating(); as it) {
      @if (it.gradename) {
        <ion-badge [color]="it.proficiency ? 'success' : 'danger'">{{ it.gradename }}</ion-badge>
      }
    }
  `,
  styles: `
    :host {
      max-width: 40%;
      text-align: end;
    }
    ion-badge {
      white-space: normal;
    }
  `,
  imports: [IonBadge],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonCompetencyRatingComponent {
  /**
   * May be undefined. Then nothing is rendered, nor for a rating without a grade name, so callers
   * need no check of their own.
   */
  readonly rating = input<AddonCompetencyRating>();
}

/*
 * Draws an answer as a stack of small rows, one for each flag in LINES that the answer has set.
 * LINES holds the flags with their icon, colour and text setting; the component filters that table
 * by the answer it gets, and the template walks through what is left. An answer with correct and
 * checked set gives two rows: a tick with the answer's text, then a round tick alone.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import type { AddonModH5PActivityAnswer } from '../h5pactivity.contract';

/** How each flag of an answer shows, in this order. Some stand beside its text. */
const LINES = [
  { flag: 'correct', name: 'answer_correct', icon: 'fas-check', color: 'success', hasText: true },
  {
    flag: 'incorrect',
    name: 'answer_incorrect',
    icon: 'fas-xmark',
    color: 'danger',
    hasText: true,
  },
  { flag: 'text', name: '', icon: '', color: '', hasText: true },
  { flag: 'checked', name: 'answer_checked', icon: 'fas-circle-check', color: '', hasText: false },
  { flag: 'pass', name: 'answer_pass', icon: 'fas-check', color: 'success', hasText: false },
  { flag: 'fail', name: 'answer_fail', icon: 'fas-xmark', color: 'danger', hasText: false },
] as const;

/** What somebody has answered, or should have. */
@Component({
  selector: 'addon-mod-h5pactivity-answer',
  template: `
    @for (line of lines(); track line.flag) {
      <div>
        @if (line.icon) {
          <ion-icon
            role="img"
            [name]="line.icon"
            [color]="line.color"
            [attr.aria-label]="'addon.mod_h5pactivity.' + line.name | translate"
          />
        }
        @if (line.hasText) {
          {{ answer()?.answer }}
        }
      </div>
    }
  `,
  styles: `
    ion-icon {
      vertical-align: -0.125em;
    }
  `,
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModH5PActivityAnswerComponent {
  /**
   * Optional: while it is undefined no flag matches, so nothing is drawn.
   */
  readonly answer = input<AddonModH5PActivityAnswer>();

  /**
   * Filtering keeps the order of LINES, whatever order the answer has its flags in.
   */
  protected readonly lines = computed(() => LINES.filter(({ flag }) => this.answer()?.[flag]));
}

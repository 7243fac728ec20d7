import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import type { AddonModQuizAttemptState } from '../quiz.contract';

const TEXTS: Record<AddonModQuizAttemptState, string> = {
  inprogress: 'addon.mod_quiz.stateinprogress',
  overdue: 'addon.mod_quiz.stateoverdue',
  finished: 'addon.mod_quiz.statefinished',
  abandoned: 'addon.mod_quiz.stateabandoned',
};

/** Where an attempt stands, in a word. */
@Component({
  selector: 'addon-mod-quiz-attempt-state',
  template: '{{ text | translate }}',
  imports: [TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModQuizAttemptStateComponent {
  readonly state = input.required<AddonModQuizAttemptState>();
  readonly finishedOffline = input(false);
  readonly isRefused = input(false);

  protected get text(): string {
    if (this.isRefused()) {
      return 'core.notaccepted';
    }

    return this.finishedOffline() ? 'addon.mod_quiz.statefinishedoffline' : TEXTS[this.state()];
  }
}

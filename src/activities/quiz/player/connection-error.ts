import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** Says that the site doesn't have the latest answers, and that they are safe all the same. */
@Component({
  selector: 'addon-mod-quiz-connection-error',
  template: `<p>{{ 'addon.mod_quiz.connectionerrorinfo' | translate }}</p>`,
  styles: 'p { margin: 0; padding: var(--space-4) }',
  imports: [TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModQuizConnectionErrorComponent {}

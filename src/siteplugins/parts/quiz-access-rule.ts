import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { FormControl, type FormGroup, Validators } from '@angular/forms';

import { AddonModQuizAccessRuleDelegate } from '@/activities/quiz/access-rules/access-rule-delegate';
import type { AddonModQuizAnswers } from '@/activities/quiz/quiz.contract';
import type { AddonModQuizAttemptRecord, AddonModQuizRecord } from '@/activities/quiz/quiz-service';
import { CoreCompileHtmlComponent } from '../compile/compile-html';
import { CoreSitePluginsPartComponent } from './part';

/** What the rule that a plug-in brings says or asks before an attempt. */
@Component({
  selector: 'core-site-plugins-quiz-access-rule',
  templateUrl: './part.html',
  imports: [CoreCompileHtmlComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSitePluginsQuizAccessRuleComponent extends CoreSitePluginsPartComponent {
  readonly rule = input.required<string>();
  readonly quiz = input.required<AddonModQuizRecord>();
  readonly attempt = input<AddonModQuizAttemptRecord>();
  readonly prefetch = input(false);
  readonly form = input.required<FormGroup>();
  readonly siteId = input<string>();
  /** What was typed before, and refused. */
  readonly answers = input<AddonModQuizAnswers>({});

  override jsData: Record<string, unknown> = {
    /** Adds a field whose value goes to the site, and answers its control. */
    addField: (name: string, { required = false } = {}) => {
      const control = new FormControl(
        this.answers()[name] ?? '',
        required ? Validators.required : [],
      );
      this.form().setControl(name, control);

      return control;
    },
  };

  protected getHandlerName(): string {
    return AddonModQuizAccessRuleDelegate.getHandlerName(this.rule());
  }
}

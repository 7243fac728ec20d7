import {
  ChangeDetectionStrategy,
  Component,
  Directive,
  ElementRef,
  inject,
  input,
  OnInit,
  type OutputEmitterRef,
} from '@angular/core';

import { CoreQuestionHelper } from '@/questions/question-helper';
import type { CoreQuestionBehaviourButton, CoreQuestionRecord } from '@/questions/question-record';
import { CoreQuestionBehaviourDelegate } from '@/services/delegates/questions/behaviour-delegate';
import { CoreQuestionDelegate } from '@/services/delegates/questions/question-delegate';
import { CoreCompileHtmlComponent } from '../compile/compile-html';
import { CoreSitePluginsPartComponent } from './part';

/** What types of questions and behaviours have in common: their named fields are the answer. */
@Directive({ host: { '(click)': 'noteChange()', '(ionChange)': 'noteChange()' } })
abstract class QuestionPart extends CoreSitePluginsPartComponent implements OnInit {
  readonly question = input.required<CoreQuestionRecord>();
  readonly component = input<string>();
  readonly componentId = input<number>();
  readonly attemptId = input<number>();
  readonly offlineEnabled = input(false);
  readonly contextLevel = input<string>();
  readonly contextInstanceId = input<number>();
  readonly courseId = input<number>();
  readonly review = input(false);
  readonly preferredBehaviour = input<string>();
  /** The outputs of the question around it, for the script to use. */
  readonly buttonClicked = input<OutputEmitterRef<CoreQuestionBehaviourButton>>();
  readonly onAbort = input<OutputEmitterRef<void>>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit(): void {
    const question = this.question();
    const markup = CoreQuestionHelper.getElement(question);
    const prefix = CoreQuestionHelper.getPrefix(question);
    const answers = { ...CoreQuestionHelper.getSiteAnswers(question), ...question.localAnswers };
    question.text ??= markup.querySelector('.question-text')?.innerHTML ?? '';
    Object.assign(this.jsData, {
      markup,
      prefix,
      answers: Object.fromEntries(
        Object.entries(answers).map(([name, value]) => [name.slice(prefix.length), value]),
      ),
    });
  }

  /** Hidden fields and those of the kit change without telling the form, which keeps answers at once. */
  protected noteChange(): void {
    this.element.dispatchEvent(new Event('change', { bubbles: true }));
  }
}

/** A question of a type that a plug-in brings. */
@Component({
  selector: 'core-site-plugins-question',
  templateUrl: './part.html',
  imports: [CoreCompileHtmlComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSitePluginsQuestionComponent extends QuestionPart {
  protected getHandlerName(): string {
    return CoreQuestionDelegate.getHandlerName(`qtype_${this.question().type}`);
  }
}

/** What the behaviour that a plug-in brings shows below a question. */
@Component({
  selector: 'core-site-plugins-question-behaviour',
  templateUrl: './part.html',
  imports: [CoreCompileHtmlComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSitePluginsQuestionBehaviourComponent extends QuestionPart {
  protected getHandlerName(): string {
    const preferred = this.preferredBehaviour() ?? '';
    const behaviour = CoreQuestionDelegate.getBehaviourForQuestion(this.question(), preferred);

    return CoreQuestionBehaviourDelegate.getHandlerName(`qbehaviour_${behaviour}`);
  }
}

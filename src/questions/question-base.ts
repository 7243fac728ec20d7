import { Directive, input, OnInit } from '@angular/core';

import { CoreQuestionHelper } from './question-helper';
import type { CoreQuestionRecord } from './question-record';

/**
 * The base of the components that show the types of questions. They get the question with its markup, and draw fields that
 * have the names of those in it: so the form around them holds the answer.
 */
@Directive()
export abstract class CoreQuestionComponentBase implements OnInit {
  readonly question = input.required<CoreQuestionRecord>();
  /** The owner of the question's files, such as the quiz. */
  readonly component = input<string>();
  readonly componentId = input<number>();
  readonly attemptId = input<number>();
  /** Whether answers stay on this device until the site can be reached. */
  readonly offlineEnabled = input(false);
  readonly contextLevel = input<string>();
  readonly contextInstanceId = input<number>();
  readonly courseId = input<number>();
  /** Whether the attempt is only looked at. */
  readonly review = input(false);
  readonly preferredBehaviour = input<string>();

  ngOnInit(): void {
    this.init();
  }

  /** Finds in the markup what the component shows. */
  protected abstract init(): void;

  /** Sets the question's text. Answers its markup, if there is any. */
  protected initComponent(): HTMLElement | undefined {
    const question = this.question();
    const root = CoreQuestionHelper.getElement(question);
    const text = root.querySelector('.question-text');
    question.text = text?.innerHTML ?? '';

    return root.childNodes.length ? root : undefined;
  }

  /** The id of the question's text, which names its fields for screen readers. */
  protected get textId(): string {
    return `core-question-text-${this.attemptId()}-${this.question().slot}`;
  }
}

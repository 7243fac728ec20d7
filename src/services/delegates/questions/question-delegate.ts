import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreDelegate, type CoreDelegateHandler } from '../delegate';

/** What the delegates read of a question. The question component knows the rest. */
export interface CoreQuestionRecord {
  /** As in "essay". */
  type: string;
  slot: number;
}

export interface CoreQuestionHandler<
  Question extends CoreQuestionRecord = CoreQuestionRecord,
> extends CoreDelegateHandler {
  /** "qtype_" and the type of question. */
  type: string;
  getComponent(question: Question): Type<unknown> | Promise<Type<unknown>>;
  /** The behaviour to use in place of the one that the quiz prefers. */
  getBehaviour?(question: Question, preferredBehaviour: string): string | undefined;
  /** Why the answers can't be taken as they are; `error` is what the site says about them. */
  getValidationError?(
    question: Question,
    answers: Record<string, unknown>,
    error: string | undefined,
    component: string,
    attemptId: number,
  ): string | undefined;
  /** Whether these answers, by the names of their fields, are more than an empty form. */
  isAnswered?(answers: Record<string, string>): boolean;
  /** Whether answers that were stored with this sequence check still fit the question. */
  validateSequenceCheck?(question: Question, offlineSequenceCheck: string): boolean;
}

/** The types of questions that the app can show. */
@Injectable({ providedIn: 'root' })
export class CoreQuestionDelegateService extends CoreDelegate<CoreQuestionHandler> {
  constructor() {
    super('CoreQuestionDelegate', 'type');
  }

  isQuestionSupported(type: string): boolean {
    return this.hasHandler(`qtype_${type}`, true);
  }

  /** The component that shows a question, if the app knows its type. */
  async getComponentForQuestion(question: CoreQuestionRecord): Promise<Type<unknown> | undefined> {
    await this.ready();

    return this.getHandlerFor(question)?.getComponent(question);
  }

  /** How answers to a question are treated: as its type wants it, else as the quiz prefers it. */
  getBehaviourForQuestion(question: CoreQuestionRecord, preferredBehaviour: string): string {
    const behaviour = this.getHandlerFor(question)?.getBehaviour?.(question, preferredBehaviour);

    return behaviour ?? preferredBehaviour;
  }

  /** Why the answers can't be taken as they are: what the type says, else the error that the site has shown. */
  getValidationError(
    question: CoreQuestionRecord,
    answers: Record<string, unknown>,
    error: string | undefined,
    component: string,
    attemptId: number,
  ): string | undefined {
    const handler = this.getHandlerFor(question);

    return handler?.getValidationError
      ? handler.getValidationError(question, answers, error, component, attemptId)
      : error;
  }

  /** Whether somebody has answered the question, as far as this device can tell. */
  isAnswered(question: CoreQuestionRecord, answers: Record<string, string>): boolean {
    const values = Object.values(answers);

    return this.getHandlerFor(question)?.isAnswered?.(answers) ?? values.some((value) => !!value);
  }

  private getHandlerFor({ type }: CoreQuestionRecord): CoreQuestionHandler | undefined {
    return this.getHandler(`qtype_${type}`);
  }
}

export const CoreQuestionDelegate = makeSingleton(CoreQuestionDelegateService);

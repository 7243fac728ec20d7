import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreDelegate, type CoreDelegateHandler } from '../delegate';
import type { CoreQuestionRecord } from './question-delegate';

export interface CoreQuestionBehaviourHandler extends CoreDelegateHandler {
  /** "qbehaviour_" and the behaviour. */
  type: string;
  /** Answers what to show below the question, and may add buttons to the question itself. */
  handleQuestion?(question: CoreQuestionRecord): Type<unknown>[] | Promise<Type<unknown>[]>;
}

/** The ways of treating answers that the app knows, such as "deferredfeedback". */
@Injectable({ providedIn: 'root' })
export class CoreQuestionBehaviourDelegateService extends CoreDelegate<CoreQuestionBehaviourHandler> {
  constructor() {
    super('CoreQuestionBehaviourDelegate', 'type');
  }

  isBehaviourSupported(behaviour: string): boolean {
    return this.hasHandler(`qbehaviour_${behaviour}`, true);
  }

  /** Has the behaviour prepare the question. Answers the components to show below it. */
  async handleQuestion(behaviour: string, question: CoreQuestionRecord): Promise<Type<unknown>[]> {
    await this.ready();

    return (await this.getHandler(`qbehaviour_${behaviour}`)?.handleQuestion?.(question)) ?? [];
  }
}

export const CoreQuestionBehaviourDelegate = makeSingleton(CoreQuestionBehaviourDelegateService);

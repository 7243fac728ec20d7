import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreQuestionBehaviourHandler } from '@/services/delegates/questions/behaviour-delegate';
import type { CoreQuestionHandler } from '@/services/delegates/questions/question-delegate';
import { Translate } from '@/services/lang/translate';
import type { CoreQuestionRecord } from '../question-record';

type Answers = Record<string, unknown>;

/** A type of question that needs nothing but a component. */
const simpleType = (
  name: string,
  type: string,
  getComponent: () => Promise<Type<unknown>>,
  more: Partial<CoreQuestionHandler> = {},
): CoreQuestionHandler => ({
  name,
  type: `qtype_${type}`,
  isEnabled: async () => true,
  getComponent,
  ...more,
});

/** Texts that only inform. */
@Injectable({ providedIn: 'root' })
export class AddonQtypeDescriptionHandlerService implements CoreQuestionHandler {
  name = 'AddonQtypeDescription';
  type = 'qtype_description';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getBehaviour(): string {
    return 'informationitem';
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./description')).AddonQtypeDescriptionComponent;
  }

  validateSequenceCheck(): boolean {
    return true;
  }
}

export const AddonQtypeDescriptionHandler = makeSingleton(AddonQtypeDescriptionHandlerService);

/** Texts that a teacher reads, with or without files. */
export const AddonQtypeEssayHandler = simpleType(
  'AddonQtypeEssay',
  'essay',
  async () => (await import('./essay')).AddonQtypeEssayComponent,
  {
    getBehaviour: () => 'manualgraded',
    isAnswered: (answers) =>
      Object.entries(answers).some(([name, value]) =>
        name.endsWith('attachments') ? Number(value) > 0 : name.endsWith('answer') && !!value,
      ),
  },
);

const options = async () => (await import('./options')).CoreQuestionOptionsComponent;
const entry = async () => (await import('./entry')).CoreQuestionEntryComponent;

export const QUESTION_TYPES: CoreQuestionHandler[] = [
  simpleType('AddonQtypeMultichoice', 'multichoice', options, {
    // Boxes say "0" when they aren't ticked. One of several options may have the value "0" too.
    isAnswered: (answers) =>
      Object.entries(answers).some(([name, value]) =>
        /choice\d+$/.test(name) ? value === '1' : value !== '',
      ),
  }),
  simpleType('AddonQtypeTrueFalse', 'truefalse', options),
  simpleType('AddonQtypeShortAnswer', 'shortanswer', entry),
  simpleType('AddonQtypeNumerical', 'numerical', entry, {
    getValidationError: (_, answers) =>
      isNumberMissing(answers) ? Translate.instant('core.question.numberneeded') : undefined,
  }),
];

/** People write numbers with a point or a comma, and units behind them. */
function isNumberMissing(answers: Answers): boolean {
  const texts = Object.values(answers).map((value) => String(value).trim());

  return texts.some((text) => text && !/^[-+]?[\d\s]*[.,]?\d/.test(text));
}

/** A way of treating answers. */
const behaviour = (
  name: string,
  type: string,
  handleQuestion?: (question: CoreQuestionRecord) => Promise<Type<unknown>[]>,
): CoreQuestionBehaviourHandler => ({
  name,
  type: `qbehaviour_${type}`,
  isEnabled: async () => true,
  handleQuestion: handleQuestion as CoreQuestionBehaviourHandler['handleQuestion'],
});

export const QUESTION_BEHAVIOURS: CoreQuestionBehaviourHandler[] = [
  behaviour('AddonQbehaviourDeferredFeedback', 'deferredfeedback'),
  behaviour('AddonQbehaviourInformationItem', 'informationitem'),
  behaviour('AddonQbehaviourManualGraded', 'manualgraded'),
  // People check their answer before they go on.
  behaviour('AddonQbehaviourImmediateFeedback', 'immediatefeedback', async (question) => {
    const { CoreQuestionHelper } = await import('../question-helper');
    CoreQuestionHelper.extractBehaviourButtons(question);
    return [];
  }),
];

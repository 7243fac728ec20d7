import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreQuestionBehaviourDelegate } from '@/services/delegates/questions/behaviour-delegate';
import { CoreQuestionDelegate } from '@/services/delegates/questions/question-delegate';
import {
  AddonQtypeDescriptionHandler,
  AddonQtypeEssayHandler,
  QUESTION_BEHAVIOURS,
  QUESTION_TYPES,
} from './types/handlers';

/** The kinds of questions that the app knows, and the ways in which answers are treated. */
@NgModule({
  providers: [
    provideAppInitializer(() => {
      [AddonQtypeDescriptionHandler, AddonQtypeEssayHandler, ...QUESTION_TYPES].forEach((type) =>
        CoreQuestionDelegate.registerHandler(type),
      );
      QUESTION_BEHAVIOURS.forEach((behaviour) =>
        CoreQuestionBehaviourDelegate.registerHandler(behaviour),
      );
    }),
  ],
})
export class CoreQuestionsModule {}

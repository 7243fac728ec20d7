import type { Type } from '@angular/core';

import { CoreQuestionBehaviourDelegateService } from '@/services/delegates/questions/behaviour-delegate';
import { CoreQuestionDelegateService } from '@/services/delegates/questions/question-delegate';
import { CoreQuestionHelperProvider } from './question-helper';

/** The services of questions that scripts of site plug-ins may use, by their names. */
export async function getQuestionServices(): Promise<Record<string, Type<unknown>>> {
  return {
    CoreQuestionDelegateService,
    CoreQuestionBehaviourDelegateService,
    CoreQuestionHelperProvider,
  };
}

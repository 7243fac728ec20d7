import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivitySyncBase } from '@/services/course/activity-sync';
import { QUIZ_ATTEMPT } from './attempt-work';
import { ADDON_MOD_QUIZ_COMPONENT, AddonModQuiz } from './quiz-service';

/** Sends what people have answered and submitted, at once or when there is a connection again. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizSyncProvider extends CoreActivitySyncBase {
  protected readonly works = [QUIZ_ATTEMPT];
  readonly provider = AddonModQuiz;

  constructor() {
    super(ADDON_MOD_QUIZ_COMPONENT, 'quiz');
  }
}

export const AddonModQuizSync = makeSingleton(AddonModQuizSyncProvider);

/*
 * Gathers what a quiz needs to be used without a connection. The quiz record is read first,
 * because its attempts and settings decide which further reads follow; those then run side by
 * side. The result is the markup of all questions that were read.
 */
import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseActivityPrefetchHandlerBase } from '@/services/delegates/courses/activity-prefetch-handler-base';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { ADDON_MOD_QUIZ_COMPONENT, AddonModQuiz, ALL_PAGES } from './quiz-service';

/** Keeps quizzes on the device: what was done in them, and the attempt that can go on without a connection. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  name = 'AddonModQuiz';
  modName = 'quiz';
  component = ADDON_MOD_QUIZ_COMPONENT;
  protected override readonly provider = AddonModQuiz;

  protected override async storeContent(
    { id: cmId }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
  ): Promise<string[]> {
    const quiz = await AddonModQuiz.getQuiz(cmId, options);
    const open = AddonModQuiz.getOpenAttempt(quiz);
    const reads = quiz.attempts
      .filter(({ canreview }) => canreview)
      .map(({ id }) => AddonModQuiz.getAttemptReview(cmId, id, options));
    // An open attempt counts only where the quiz allows offline work; `ALL_PAGES` gets its
    // questions in one request.
    const pages =
      open && AddonModQuiz.isQuizOffline(quiz)
        ? [AddonModQuiz.getAttemptData(cmId, open.id, ALL_PAGES, options)]
        : [];
    // One failed read rejects the whole, so no partial list is returned.
    const answers = await Promise.all([...reads, ...pages]);

    return answers.flatMap(({ questions }) => questions.map(({ html = '' }) => html));
  }
}

export const AddonModQuizPrefetchHandler = makeSingleton(AddonModQuizPrefetchHandlerService);

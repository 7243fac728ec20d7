import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreSecureStorage } from '@/services/secure/secure-storage';
import type {
  SiteAnswerOf,
  SiteFunctionName,
  SiteParams,
} from '@/services/sites/protocol.contract';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type {
  AddonModLessonAccessInfo,
  AddonModLessonAnswerPage,
  AddonModLessonLessonData,
  AddonModLessonPreventReason,
  AddonModLessonRetakesOverview,
  AddonModLessonUserRetake,
} from './lesson.contract';
import {
  type AddonModLessonGiven,
  type AddonModLessonOutcome,
  type AddonModLessonPageData,
  type AddonModLessonPageType,
  type AddonModLessonResult,
  type AddonModLessonRules,
  isQuestion,
} from './lesson-rules.contract';

/** The path of lessons in a site: "mod_lesson/11/1300". */
export const ADDON_MOD_LESSON_PAGE_NAME = 'mod_lesson';

type Lesson = Pick<AddonModLessonLessonData, 'id' | 'coursemodule'>;

/** Lessons: pages with questions and buttons, on which each learner goes a way of their own. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonProvider extends CoreActivityProviderBase {
  readonly modName = 'lesson';

  // What the site tells.

  /** A lesson, what the person may do in it, and where they are. */
  getLesson(cmId: number, options?: CoreSitesCommonWSOptions): Promise<AddonModLessonLessonData> {
    return this.readUnlocked(cmId, 'mod_lesson_get_lesson', { cmid: cmId }, options);
  }

  /** The same for somebody who has just typed its password, which is kept from then on. Fails when it is wrong. */
  async getLessonWithPassword(
    cmId: number,
    password: string,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonModLessonLessonData> {
    const lesson = await this.readActivity(
      cmId,
      'mod_lesson_get_lesson',
      { cmid: cmId },
      { siteId, readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY, secrets: { password } },
    );
    if (isLocked(lesson)) {
      throw new CoreError(Translate.instant('addon.mod_lesson.loginfail'));
    }
    await this.storePassword(cmId, password, siteId);

    return lesson;
  }

  /** The rules of a lesson with all its pages and what follows from each answer, for lessons that are played on this device. */
  async getPagesPossibleJumps(
    lesson: AddonModLessonLessonData,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModLessonRules> {
    const wsFunction = 'mod_lesson_get_pages_possible_jumps';
    const params = { lessonid: lesson.id };
    const pages = await this.readUnlocked(lesson.coursemodule, wsFunction, params, options);

    return { ...lesson, pages };
  }

  /** A page as the person sees it in the retake that isn't finished, or with `review` in the last one. */
  getPageData(
    { id, coursemodule }: Lesson,
    pageid: number,
    review: boolean,
    siteId: string,
  ): Promise<AddonModLessonPageData> {
    return this.readUnlocked(
      coursemodule,
      'mod_lesson_get_page_data',
      { lessonid: id, pageid, review },
      { siteId, readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY },
    );
  }

  /** Of one group, or with 0 of all students. */
  getRetakesOverview(
    { id, coursemodule }: Lesson,
    groupid = 0,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModLessonRetakesOverview> {
    const params = { lessonid: id, groupid };

    return this.readActivity(coursemodule, 'mod_lesson_get_attempts_overview', params, options);
  }

  /** What somebody has done in one of their retakes, which count from 0. */
  getUserRetake(
    { id, coursemodule }: Lesson,
    retake: number,
    userid: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModLessonUserRetake> {
    const params = { lessonid: id, userid, lessonattempt: retake };

    return this.readActivity(coursemodule, 'mod_lesson_get_user_attempt', params, options);
  }

  // What happens at once: it can't wait for a connection.

  /** Begins a retake on the site, or goes on with the one that isn't finished. */
  async launchRetake(
    { id, coursemodule }: Lesson,
    siteId: string,
  ): Promise<SiteAnswerOf<'mod_lesson_launch_attempt'>> {
    const password = await this.getPassword(coursemodule, siteId);

    return (await CoreSites.getSite(siteId)).write('mod_lesson_launch_attempt', {
      lessonid: id,
      password,
    });
  }

  /** What an answer would bring, for somebody who looks at a finished retake. */
  async reviewPage(
    { id, coursemodule }: Lesson,
    pageid: number,
    given: AddonModLessonGiven,
    siteId: string,
  ): Promise<AddonModLessonOutcome> {
    const password = await this.getPassword(coursemodule, siteId);

    return (await CoreSites.getSite(siteId)).write(
      'mod_lesson_review_page',
      { lessonid: id, pageid, given, password },
      { onlyAsks: true },
    );
  }

  /** What somebody has reached in a finished retake. */
  async getResult(
    { id, coursemodule }: Lesson,
    retake: number,
    siteId: string,
  ): Promise<AddonModLessonResult> {
    const password = await this.getPassword(coursemodule, siteId);

    // It is finished, so this changes nothing.
    return (await CoreSites.getSite(siteId)).write(
      'mod_lesson_finish_attempt',
      { lessonid: id, retake, password, starttime: 0, outoftime: false, time: 0 },
      { onlyAsks: true },
    );
  }

  // Passwords. The site asks for them with every page, also when that is sent later.

  async storePassword(cmId: number, password: string, siteId: string): Promise<void> {
    await CoreSecureStorage.store(siteId, { [passwordName(cmId)]: password });
  }

  getPassword(cmId: number, siteId: string): Promise<string | undefined> {
    return CoreSecureStorage.get(siteId, passwordName(cmId));
  }

  // What follows from it.

  /** Whether a lesson may be played without a connection. Time limits need the site. */
  isLessonOffline({
    allowofflineattempts,
    timelimit,
  }: Pick<AddonModLessonLessonData, 'allowofflineattempts' | 'timelimit'>): boolean {
    return allowofflineattempts && !timelimit;
  }

  isQuestionPage(type: AddonModLessonPageType): boolean {
    return isQuestion(type);
  }

  /** Why somebody can't play now, if they can't. Who has finished may still look at what they did. */
  getPreventAccessReason(
    { preventaccessreasons }: AddonModLessonAccessInfo,
    isReview = false,
  ): AddonModLessonPreventReason | undefined {
    return preventaccessreasons.find(({ reason }) => !isReview || reason === 'password');
  }

  answerPageIsContent({ type }: AddonModLessonAnswerPage): boolean {
    return !isQuestion(type);
  }

  answerPageIsQuestion({ type }: AddonModLessonAnswerPage): boolean {
    return isQuestion(type);
  }

  async storeContent(
    { id }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
  ): Promise<string[]> {
    const lesson = await this.getLesson(id, options);
    if (!this.isLessonOffline(lesson) || isLocked(lesson)) {
      return [];
    }
    const { pages } = await this.getPagesPossibleJumps(lesson, options);
    const { CoreFilepool } = await import('@/services/files/filepool');
    await CoreFilepool.addFilesToQueue(options.siteId!, lesson.mediafiles, this.component, id);

    return pages.flatMap(({ pagecontent, answers }) => [
      pagecontent,
      ...answers.flatMap(({ answer, response = '' }) => [answer, response]),
    ]);
  }

  /** Reads what the site only tells who knows the password. That travels, but is stored nowhere with the answer. */
  private async readUnlocked<Name extends SiteFunctionName>(
    cmId: number,
    wsFunction: Name,
    params: SiteParams<Name>,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<SiteAnswerOf<Name>> {
    const siteId = options.siteId ?? CoreSites.getCurrentSiteId();
    const password = await this.getPassword(cmId, siteId);
    const secrets = password === undefined ? undefined : { password };

    return this.readActivity(cmId, wsFunction, params, { ...options, siteId, secrets });
  }
}

export const AddonModLesson = makeSingleton(AddonModLessonProvider);

const passwordName = (cmId: number) => `AddonModLesson:${cmId}`;
const isLocked = ({ access }: AddonModLessonLessonData) =>
  access.preventaccessreasons.some(({ reason }) => reason === 'password');

import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import { CoreFilepool } from '@/services/files/filepool';
import { CoreSites } from '@/services/sites/sites';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreTimeHelper } from '@/services/time/time-helper';
import type {
  AddonModH5PActivityResult,
  AddonModH5PActivitySiteAttempt,
  AddonModH5PActivitySiteRecord,
  AddonModH5PActivityUserAttempts,
} from './h5pactivity.contract';

/** The path of interactive contents in a site: "mod_h5pactivity/11/1800". */
export const ADDON_MOD_H5PACTIVITY_PAGE_NAME = 'mod_h5pactivity';
/** The owner of the files, stored answers and unsent work of interactive contents. */
export const ADDON_MOD_H5PACTIVITY_COMPONENT = 'mod_h5pactivity';

export type AddonModH5PActivityRecord = AddonModH5PActivitySiteRecord;

/** One way through a content, with times in milliseconds. */
export interface AddonModH5PActivityAttempt extends AddonModH5PActivitySiteAttempt {
  durationReadable: string;
}

export type AddonModH5PActivityAttempts =
  AddonModH5PActivityUserAttempts<AddonModH5PActivityAttempt>;

type ReadOptions = CoreSitesCommonWSOptions & { cmId: number };

/** Interactive contents as activities, and what people have achieved in them. */
@Injectable({ providedIn: 'root' })
export class AddonModH5PActivityProvider extends CoreActivityProviderBase {
  readonly modName = 'h5pactivity';

  private readonly read = this.reader('mod_h5pactivity_get_h5pactivity');

  getH5PActivity(
    _courseId: number,
    cmId: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModH5PActivityRecord> {
    return this.read(cmId, options);
  }

  /** The attempts of one person, and which of them count. */
  async getUserAttempts(
    id: number,
    { cmId, userId, ...options }: ReadOptions & { userId: number },
  ): Promise<AddonModH5PActivityAttempts> {
    const params = { h5pactivityid: id, userid: userId };

    return withTexts(
      await this.readActivity(cmId, 'mod_h5pactivity_get_user_attempts', params, options),
    );
  }

  /** A page of the people who take part, with their attempts. Pages count from 0. */
  async getUsersAttempts(
    id: number,
    { cmId, page, ...options }: ReadOptions & { page: number },
  ): Promise<{ users: AddonModH5PActivityAttempts[]; canLoadMore: boolean }> {
    const params = { h5pactivityid: id, page };
    const wsFunction = 'mod_h5pactivity_get_users_attempts';
    const { users, hasmore } = await this.readActivity(cmId, wsFunction, params, options);

    return { users: users.map(withTexts), canLoadMore: hasmore };
  }

  /** An attempt with all that was answered in it. */
  async getAttemptResults(
    id: number,
    attemptId: number,
    { cmId, ...options }: ReadOptions,
  ): Promise<AddonModH5PActivityAttempt & { results: AddonModH5PActivityResult[] }> {
    const params = { h5pactivityid: id, attemptid: attemptId };
    const wsFunction = 'mod_h5pactivity_get_attempt_results';
    const { results, ...attempt } = await this.readActivity(cmId, wsFunction, params, options);

    return { ...withText(attempt), results };
  }

  /** Tells the site that somebody looks at all attempts, at those of a person, or at one. */
  async logViewReport(
    id: number,
    { userId, attemptId }: { userId?: number; attemptId?: number } = {},
    siteId?: string,
  ): Promise<void> {
    const params = {
      h5pactivityid: id,
      ...(userId && { userid: userId }),
      ...(attemptId && { attemptid: attemptId }),
    };
    await CoreCourseLogHelper.log('mod_h5pactivity_log_report_viewed', params, { siteId });
  }

  async storeContent(
    { id: cmId }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
    courseId: number,
  ): Promise<string[]> {
    const { siteId = CoreSites.getCurrentSiteId() } = options;
    const { id, packageurl } = await this.getH5PActivity(courseId, cmId, options);
    const userId = (await CoreSites.getSite(siteId)).getUserId();
    await Promise.all([
      this.getUserAttempts(id, { ...options, cmId, userId }),
      CoreFilepool.addToQueueByUrl(siteId, packageurl, this.component, cmId),
    ]);

    return [];
  }
}

export const AddonModH5PActivity = makeSingleton(AddonModH5PActivityProvider);

const withText = (attempt: AddonModH5PActivitySiteAttempt): AddonModH5PActivityAttempt => ({
  ...attempt,
  timecreated: attempt.timecreated * 1000,
  timemodified: attempt.timemodified * 1000,
  durationReadable: CoreTimeHelper.formatTime(Math.round(attempt.duration)),
});

const withTexts = ({
  attempts,
  scored,
  ...user
}: AddonModH5PActivityUserAttempts): AddonModH5PActivityAttempts => ({
  ...user,
  attempts: attempts.map(withText),
  scored: scored && { ...scored, attempts: scored.attempts.map(withText) },
});

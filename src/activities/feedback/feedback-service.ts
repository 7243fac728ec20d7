import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import type { SiteAnswerOf } from '@/services/sites/protocol.contract';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import type {
  AddonModFeedbackAccessInformation,
  AddonModFeedbackAnalysis,
  AddonModFeedbackRecord,
  AddonModFeedbackResponseDetails,
  AddonModFeedbackUnfinished,
} from './feedback.contract';
import type { AddonModFeedbackItem } from './feedback-rules.contract';

/** The path of feedbacks in a site: "mod_feedback/11/1900". */
export const ADDON_MOD_FEEDBACK_PAGE_NAME = 'mod_feedback';
export const ADDON_MOD_FEEDBACK_COMPONENT = 'mod_feedback';

/** Somebody has gone on in a feedback, or wants to see its other tab. */
export const ADDON_MOD_FEEDBACK_FORM_SUBMITTED = 'addon_mod_feedback_form_submitted';

/** The tabs of a feedback. */
export enum AddonModFeedbackIndexTabName {
  OVERVIEW = 'overview',
  ANALYSIS = 'analysis',
}

declare global {
  interface CoreEventsData {
    addon_mod_feedback_form_submitted: {
      feedbackId: number;
      tab: AddonModFeedbackIndexTabName;
      /** Whether the site doesn't know of it yet. */
      offline: boolean;
    };
  }
}

type Feedback = Pick<AddonModFeedbackRecord, 'id' | 'coursemodule'>;

/** Feedbacks: what people think, asked page by page. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackProvider extends CoreActivityProviderBase {
  readonly modName = 'feedback';

  readonly getFeedback = this.reader('mod_feedback_get_feedback');

  /** What the person may do in it now. */
  getFeedbackAccessInformation(
    { id, coursemodule }: Feedback,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModFeedbackAccessInformation> {
    const wsFunction = 'mod_feedback_get_feedback_access_information';

    return this.readActivity(coursemodule, wsFunction, { feedbackid: id }, options);
  }

  /** All that it asks, on all pages. */
  async getItems(
    { id, coursemodule }: Feedback,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModFeedbackItem[]> {
    const params = { feedbackid: id };

    return (await this.readActivity(coursemodule, 'mod_feedback_get_items', params, options)).items;
  }

  /** What the site has of a response that isn't finished. `readResponse` adds what waits on this device. */
  getUnfinishedResponse(
    { id, coursemodule }: Feedback,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModFeedbackUnfinished> {
    const wsFunction = 'mod_feedback_get_unfinished_response';

    return this.readActivity(coursemodule, wsFunction, { feedbackid: id }, options);
  }

  // What others have answered. With the group 0, all whom the person may see.

  getAnalysis(
    { id, coursemodule }: Feedback,
    groupid: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModFeedbackAnalysis> {
    const params = { feedbackid: id, groupid };

    return this.readActivity(coursemodule, 'mod_feedback_get_analysis', params, options);
  }

  /** Pages count from 0. */
  getResponses(
    { id, coursemodule }: Feedback,
    groupid: number,
    page: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<SiteAnswerOf<'mod_feedback_get_responses'>> {
    const params = { feedbackid: id, groupid, page };

    return this.readActivity(coursemodule, 'mod_feedback_get_responses', params, options);
  }

  getResponse(
    { id, coursemodule }: Feedback,
    responseid: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModFeedbackResponseDetails> {
    const params = { feedbackid: id, responseid };

    return this.readActivity(coursemodule, 'mod_feedback_get_response', params, options);
  }

  getNonRespondents(
    { id, coursemodule }: Feedback,
    groupid: number,
    page: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<SiteAnswerOf<'mod_feedback_get_non_respondents'>> {
    const params = { feedbackid: id, groupid, page };

    return this.readActivity(coursemodule, 'mod_feedback_get_non_respondents', params, options);
  }

  /** Tells the site that somebody looks at the questions. */
  async logView({ id, course }: AddonModFeedbackRecord, siteId: string): Promise<void> {
    const params = { feedbackid: id, formviewed: true };
    await CoreCourseLogHelper.log('mod_feedback_view_feedback', params, {
      courseId: course,
      siteId,
    });
  }

  async storeContent(
    { id }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
  ): Promise<string[]> {
    const feedback = await this.getFeedback(id, options);
    const [items] = await Promise.all([
      this.getItems(feedback, options),
      this.getFeedbackAccessInformation(feedback, options),
      this.getUnfinishedResponse(feedback, options),
    ]);

    return items.flatMap(({ name, content = '', choices = [] }) => [
      name,
      content,
      ...choices.map(({ label }) => label),
    ]);
  }
}

export const AddonModFeedback = makeSingleton(AddonModFeedbackProvider);

import { CoreActivitySync } from '@/services/course/activity-sync';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { updateOne } from '@/services/sync/update-one';
import { AddonModSurvey } from './survey-service';

/** The person's answers to a survey by their keys, under the id of the survey. `summary` tells them as markup. */
export const SURVEY_ANSWERS: CoreOfflineWork<Record<string, string>> = {
  name: 'mod_survey_answers',
  updateAnswers: ({ site, id }) =>
    updateOne(site, 'mod_survey_get_survey', id, (survey) => ({ ...survey, surveydone: true })),
  getText: ({ summary = '' }) => summary,
  getItemId: (_, id) => id,
  send: ({ id, data: { summary: _, ...answers }, write }) =>
    write('mod_survey_submit_answers', {
      surveyid: Number(id),
      answers: Object.entries(answers).map(([key, value]) => ({ key, value })),
    }),
};

/** Sends answers to surveys, at once or when there is a connection again. */
export const AddonModSurveySync = new CoreActivitySync(AddonModSurvey, [SURVEY_ANSWERS]);

import { CoreActivitySync } from '@/services/course/activity-sync';
import type { CoreOfflineWork } from '@/services/sync/offline-send';
import { AddonModChoice } from './choice-service';

/** The options that somebody has chosen. Without any, the former answer is removed. */
export interface ChoiceAnswer {
  optionids: number[];
  names?: string[];
}

/** The person's answer to a choice, under the id of the choice. */
export const CHOICE_ANSWER: CoreOfflineWork<ChoiceAnswer> = {
  name: 'mod_choice_answer',
  isShown: true,
  getText: ({ names = [] }) => names.map((name) => `<p>${name}</p>`).join(''),
  getItemId: (_, id) => id,
  send: ({ id, data, write }) =>
    write('mod_choice_answer_choice', { choiceid: Number(id), optionids: data.optionids }),
};

/** Sends answers to choices, at once or when there is a connection again. */
export const AddonModChoiceSync = new CoreActivitySync(AddonModChoice, [CHOICE_ANSWER]);

import { CoreActivitySync } from '@/services/course/activity-sync';
import { Translate } from '@/services/lang/translate';
import type { SiteAnswerOf } from '@/services/sites/protocol.contract';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { updateOne } from '@/services/sync/update-one';
import { whenDone } from '@/services/time/site-clock';
import { AddonModChoice } from './choice-service';

/** The options that somebody has chosen. Without any, the former answer is removed. */
export interface ChoiceAnswer {
  optionids: number[];
  names?: string[];
  /** When somebody has chosen, by the site's clock. */
  time?: number;
}

/** The person's answer to a choice, under the id of the choice. */
export const CHOICE_ANSWER: CoreOfflineWork<
  ChoiceAnswer,
  SiteAnswerOf<'mod_choice_answer_choice'>
> = {
  name: 'mod_choice_answer',
  updateAnswers: ({ site, id, data: { optionids } }) =>
    updateOne(site, 'mod_choice_get_choice', id, (choice) => ({
      ...choice,
      options: choice.options.map((one) => {
        const checked = optionids.includes(one.id);
        const countanswers = one.countanswers + Number(checked) - Number(one.checked);

        return { ...one, checked, countanswers };
      }),
    })),
  getText: ({ names = [] }) => names.map((name) => `<p>${name}</p>`).join(''),
  getItemId: (_, id) => id,
  getRemark: ({ overtaken }) =>
    overtaken ? Translate.instant('addon.mod_choice.overtaken') : undefined,
  send: ({ site, id, data: { optionids, time }, write }) =>
    write('mod_choice_answer_choice', async (former) => ({
      choiceid: Number(id),
      optionids,
      ...(await whenDone(site, time, former)),
    })),
};

/** Sends answers to choices, at once or when there is a connection again. */
export const AddonModChoiceSync = new CoreActivitySync(AddonModChoice, [CHOICE_ANSWER]);

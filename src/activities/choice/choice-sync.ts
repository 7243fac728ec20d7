import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivitySyncBase } from '@/services/course/activity-sync';
import type { CoreOfflineWork } from '@/services/sync/offline-send';
import { ADDON_MOD_CHOICE_COMPONENT, AddonModChoice } from './choice-service';

/** The person's answer to a choice, under the id of the choice. Without options, the former answer is removed. */
export const CHOICE_ANSWER: CoreOfflineWork<{ optionids: number[] }> = {
  name: 'mod_choice_answer',
  send: ({ id, data, write }) =>
    write('mod_choice_answer_choice', { choiceid: Number(id), optionids: data.optionids }),
};

/** Sends answers to choices, at once or when there is a connection again. */
@Injectable({ providedIn: 'root' })
export class AddonModChoiceSyncProvider extends CoreActivitySyncBase {
  protected readonly works = [CHOICE_ANSWER];
  readonly provider = AddonModChoice;

  constructor() {
    super(ADDON_MOD_CHOICE_COMPONENT, 'choice');
  }
}

export const AddonModChoiceSync = makeSingleton(AddonModChoiceSyncProvider);

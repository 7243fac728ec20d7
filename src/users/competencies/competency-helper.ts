import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreUser } from '@/services/user/user';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import {
  type AddonCompetencyEvidence,
  REVIEW_STATUS_IDLE,
  REVIEW_STATUS_IN_REVIEW,
  REVIEW_STATUS_WAITING_FOR_REVIEW,
  STATUS_ACTIVE,
  STATUS_COMPLETE,
  STATUS_DRAFT,
  STATUS_IN_REVIEW,
  STATUS_WAITING_FOR_REVIEW,
} from './competency.contract';

const PLAN_STATUSES: Record<number, string> = {
  [STATUS_DRAFT]: 'draft',
  [STATUS_ACTIVE]: 'active',
  [STATUS_COMPLETE]: 'complete',
  [STATUS_WAITING_FOR_REVIEW]: 'waitingforreview',
  [STATUS_IN_REVIEW]: 'inreview',
};
const REVIEW_STATUSES: Record<number, string> = {
  [REVIEW_STATUS_IDLE]: 'idle',
  [REVIEW_STATUS_WAITING_FOR_REVIEW]: 'waitingforreview',
  [REVIEW_STATUS_IN_REVIEW]: 'inreview',
};

/** Puts what sites tell about competencies into words. */
@Injectable({ providedIn: 'root' })
export class AddonCompetencyHelperProvider {
  /** The profile of somebody else; nothing for the person who is signed in, or without an id. */
  async getProfile(userId?: number, siteId?: string): Promise<CoreUserProfileRecord | undefined> {
    return userId && userId !== (await CoreSites.getSite(siteId)).getUserId()
      ? CoreUser.getProfile(userId, undefined, true, siteId)
      : undefined;
  }

  getPlanStatusName(status: number): string {
    const name = PLAN_STATUSES[status];

    return name ? Translate.instant(`addon.competency.planstatus${name}`) : String(status);
  }

  getCompetencyStatusName(status: number): string {
    const name = REVIEW_STATUSES[status];

    return name
      ? Translate.instant(`addon.competency.usercompetencystatus_${name}`)
      : String(status);
  }

  /** In the app's words; in those of the site for a kind that is newer than the app. */
  describeEvidence({ descidentifier, desca, description }: AddonCompetencyEvidence): string {
    const key = `addon.competency.${descidentifier}`;
    const text = descidentifier ? Translate.instant(key, { $a: desca ?? '' }) : key;

    return text === key ? (description ?? '') : text;
  }
}

export const AddonCompetencyHelper = makeSingleton(AddonCompetencyHelperProvider);

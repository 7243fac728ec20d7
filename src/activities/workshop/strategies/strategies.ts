import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreDelegate, type CoreDelegateHandler } from '@/services/delegates/delegate';
import { Translate } from '@/services/lang/translate';
import { CoreObject } from '@/services/util/object';
import type { CoreMenuEntry } from '@/services/util/utils';
import type {
  AddonModWorkshopAspect,
  AddonModWorkshopAspectAnswer,
  AddonModWorkshopDemand,
} from '../workshop.contract';
import { AddonModWorkshopAspectsComponent } from './aspects';

/** A way to judge submissions, aspect by aspect. */
export interface AddonWorkshopAssessmentStrategyHandler extends CoreDelegateHandler {
  /** As in "rubric". */
  strategyName: string;
  /** What can be chosen for an aspect, the best first. */
  getOptions(aspect: AddonModWorkshopAspect): CoreMenuEntry[];
  /** Whether people also write something about each aspect. */
  comments: AddonModWorkshopDemand;
  /** In place of the usual one: shows the aspects, and takes the answers. Its inputs are those of the usual one. */
  getComponent?(): Type<unknown>;
}

const strategy = (
  strategyName: string,
  comments: AddonModWorkshopDemand,
  getOptions: AddonWorkshopAssessmentStrategyHandler['getOptions'] = () => [],
): AddonWorkshopAssessmentStrategyHandler => ({
  name: strategyName,
  strategyName,
  comments,
  getOptions,
  isEnabled: async () => true,
});

/** Points for each aspect, or a word of a scale. */
const accumulative = strategy('accumulative', 1, ({ grade = 0, scale }) =>
  scale
    ? scale
        .split(',')
        .map((word, index) => ({ label: word.trim(), value: index + 1 }))
        .reverse()
    : Array.from({ length: grade + 1 }, (_, index) => ({
        label: `${grade - index} / ${grade}`,
        value: grade - index,
      })),
);

/** Only words. */
const comments = strategy('comments', 2);

/** Each "no" is an error, and their number makes the grade. */
const numErrors = strategy('numerrors', 1, ({ grade0, grade1 }) => [
  { label: grade1 || Translate.instant('core.yes'), value: 1 },
  { label: grade0 || Translate.instant('core.no'), value: 0 },
]);

/** Descriptions of how good something may be. */
const rubric = strategy('rubric', 0, ({ levels = [] }) =>
  levels.map(({ grade, definition }) => ({ label: definition, value: grade })).reverse(),
);

/** The ways to judge submissions that the app knows. */
@Injectable({ providedIn: 'root' })
export class AddonWorkshopAssessmentStrategyDelegateService extends CoreDelegate<AddonWorkshopAssessmentStrategyHandler> {
  constructor() {
    super('AddonWorkshopAssessmentStrategyDelegate', 'strategyName');
    [accumulative, comments, numErrors, rubric].forEach((each) => this.registerHandler(each));
  }

  /** What shows and takes the answers. Nothing for a strategy that the app doesn't know. */
  async getComponentForPlugin(strategyName: string): Promise<Type<unknown> | undefined> {
    await this.ready();
    const handler = this.getHandler(strategyName);

    return handler && (handler.getComponent?.() ?? AddonModWorkshopAspectsComponent);
  }

  isPluginSupported(strategyName: string): boolean {
    return this.hasHandler(strategyName, true);
  }

  getStrategy(strategyName: string): AddonWorkshopAssessmentStrategyHandler | undefined {
    return this.getHandler(strategyName);
  }

  /** The answers with which an assessment begins: what was said before, and nothing about all else. */
  getOriginalValues(
    form: AddonModWorkshopAspect[],
    current: AddonModWorkshopAspectAnswer[],
  ): AddonModWorkshopAspectAnswer[] {
    return form.map(({ id }) => ({
      aspectid: id,
      grade: null,
      comment: '',
      ...current.find(({ aspectid }) => aspectid === id),
    }));
  }

  hasDataChanged(
    _strategyName: string,
    former: AddonModWorkshopAspectAnswer[],
    current: AddonModWorkshopAspectAnswer[],
  ): boolean {
    return !CoreObject.deepEquals(former, current);
  }

  /** What is still missing: keys of texts, by the ids of the aspects. */
  getProblems(
    strategyName: string,
    form: AddonModWorkshopAspect[],
    answers: AddonModWorkshopAspectAnswer[],
  ): Record<number, string> {
    const handler = this.getHandler(strategyName)!;
    const problems: Record<number, string> = {};
    for (const { aspectid, grade, comment } of this.getOriginalValues(form, answers)) {
      const aspect = form.find(({ id }) => id === aspectid)!;
      if (handler.getOptions(aspect).length && grade === null) {
        problems[aspectid] = 'addon.mod_workshop.choosefirst';
      } else if (handler.comments === 2 && !comment.trim()) {
        problems[aspectid] = 'addon.mod_workshop.writefirst';
      }
    }

    return problems;
  }
}

export const AddonWorkshopAssessmentStrategyDelegate = makeSingleton(
  AddonWorkshopAssessmentStrategyDelegateService,
);

import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreDelegate, type CoreDelegateHandler } from '@/services/delegates/delegate';
import type { AddonModQuizAttemptRecord, AddonModQuizRecord } from '../quiz-service';

/** A rule for taking quizzes, such as a password. */
export interface AddonModQuizAccessRuleHandler extends CoreDelegateHandler {
  /** The site's name of the rule. */
  ruleName: string;
  /** Whether people have to say or read something before they begin or go on. */
  isPreflightCheckRequired?(
    quiz: AddonModQuizRecord,
    attempt: AddonModQuizAttemptRecord | undefined,
    prefetch: boolean,
    siteId?: string,
  ): boolean | Promise<boolean>;
  /** What shows that: it adds its fields to the `form` that it gets. */
  getPreflightComponent?(): Type<unknown> | Promise<Type<unknown>>;
}

/** The rules that the app knows. Quizzes with others can only be taken on the site. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizAccessRuleDelegateService extends CoreDelegate<AddonModQuizAccessRuleHandler> {
  constructor() {
    super('AddonModQuizAccessRulesDelegate', 'ruleName');
  }

  isAccessRuleSupported(rule: string): boolean {
    return this.hasHandler(rule, true);
  }

  async isPreflightCheckRequiredForRule(
    rule: string,
    quiz: AddonModQuizRecord,
    attempt?: AddonModQuizAttemptRecord,
    prefetch = false,
    siteId?: string,
  ): Promise<boolean> {
    const handler = this.getHandler(rule);

    return (await handler?.isPreflightCheckRequired?.(quiz, attempt, prefetch, siteId)) ?? false;
  }

  async getPreflightComponent(rule: string): Promise<Type<unknown> | undefined> {
    return this.getHandler(rule)?.getPreflightComponent?.();
  }
}

export const AddonModQuizAccessRuleDelegate = makeSingleton(AddonModQuizAccessRuleDelegateService);

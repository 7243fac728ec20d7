import type { Type } from '@angular/core';

import type { AddonModQuizAccessRuleHandler } from './access-rule-delegate';

/** Rules that the site watches over by itself. */
const SITE_RULES = ['numattempts', 'openclosedate', 'delaybetweenattempts', 'ipaddress'];

const rule = (
  ruleName: string,
  getPreflightComponent?: () => Promise<Type<unknown>>,
): AddonModQuizAccessRuleHandler => ({
  name: `AddonModQuizAccess_${ruleName}`,
  ruleName,
  isEnabled: async () => true,
  // The site asks only when an attempt begins.
  isPreflightCheckRequired: (_quiz, attempt) => !!getPreflightComponent && !attempt,
  getPreflightComponent,
});

const rules = () => import('./preflight-rules');

export const ACCESS_RULES: AddonModQuizAccessRuleHandler[] = [
  rule('password', async () => (await rules()).AddonModQuizAccessPasswordComponent),
  rule('timelimit', async () => (await rules()).AddonModQuizAccessTimeLimitComponent),
  rule('offlineattempts', async () => (await rules()).AddonModQuizAccessOfflineAttemptsComponent),
  ...SITE_RULES.map((name) => rule(name)),
];

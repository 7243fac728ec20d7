import { AddonModQuizAccessRuleDelegate } from '@/activities/quiz/access-rules/access-rule-delegate';
import { askScript } from './ask-script';
import type { CoreSitePluginsKind } from './kind';

/** A rule for taking quizzes. Without a method, only the site watches over it. */
export const quizRule: CoreSitePluginsKind<'AddonModQuizAccessRuleDelegate'> = {
  isRenderedAtStart: true,
  register(handler, join) {
    join(AddonModQuizAccessRuleDelegate, {
      name: handler.name,
      ruleName: handler.plugin.addon,
      isEnabled: async () => true,
      isPreflightCheckRequired: (quiz, attempt) =>
        askScript(handler, 'isPreflightCheckRequired', quiz, attempt) ??
        (!!handler.handlerSchema.method && !attempt),
      getPreflightComponent: async () =>
        (await import('../parts/quiz-access-rule')).CoreSitePluginsQuizAccessRuleComponent,
    });
  },
};

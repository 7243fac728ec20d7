import type { CoreQuestionRecord } from '@/questions/question-record';
import { CoreQuestionBehaviourDelegate } from '@/services/delegates/questions/behaviour-delegate';
import { CoreQuestionDelegate } from '@/services/delegates/questions/question-delegate';
import { askScript } from './ask-script';
import type { CoreSitePluginsKind } from './kind';

const components = () => import('../parts/question');

/** A type of question. */
export const questionType: CoreSitePluginsKind<'CoreQuestionDelegate'> = {
  isRenderedAtStart: true,
  register(handler, join) {
    join(CoreQuestionDelegate, {
      name: handler.name,
      type: `qtype_${handler.plugin.addon}`,
      isEnabled: async () => true,
      getComponent: async () => (await components()).CoreSitePluginsQuestionComponent,
      getBehaviour: (...args) => askScript(handler, 'getBehaviour', ...args),
      getValidationError: (question, answers, error) =>
        askScript(handler, 'getValidationError', question, answers, error) ?? error,
      isAnswered: (answers) =>
        askScript(handler, 'isAnswered', answers) ?? Object.values(answers).some(Boolean),
    });
  },
};

/** A way of treating answers. Its markup stands below each question. */
export const questionBehaviour: CoreSitePluginsKind<'CoreQuestionBehaviourDelegate'> = {
  isRenderedAtStart: true,
  register({ name, plugin, handlerSchema }, join) {
    join(CoreQuestionBehaviourDelegate, {
      name,
      type: `qbehaviour_${plugin.addon}`,
      isEnabled: async () => true,
      handleQuestion: async (question) => {
        const { CoreQuestionHelper } = await import('@/questions/question-helper');
        CoreQuestionHelper.extractBehaviourButtons(question as CoreQuestionRecord);

        return handlerSchema.method
          ? [(await components()).CoreSitePluginsQuestionBehaviourComponent]
          : [];
      },
    });
  },
};

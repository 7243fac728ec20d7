import type { CoreSitePluginsDelegateName } from '../siteplugins.contract';
import type { CoreSitePluginsKind } from './kind';

/** The kinds of handlers that plug-ins can have, by their delegate. Each loads when a site has one. */
export const KINDS: {
  [Delegate in CoreSitePluginsDelegateName]: () => Promise<CoreSitePluginsKind<Delegate>>;
} = {
  AddonModAssignFeedbackDelegate: () => import('./assign-parts').then((m) => m.assignFeedback),
  AddonModAssignSubmissionDelegate: () => import('./assign-parts').then((m) => m.assignSubmission),
  AddonModQuizAccessRuleDelegate: () => import('./quiz-rule').then((m) => m.quizRule),
  CoreBlockDelegate: () => import('./block').then((m) => m.block),
  CoreCourseFormatDelegate: () => import('./course-format').then((m) => m.courseFormat),
  CoreCourseModuleDelegate: () => import('../activity/activity').then((m) => m.activity),
  CoreCourseOptionsDelegate: () => import('./entries').then((m) => m.courseTab),
  CoreMainMenuDelegate: () => import('./entries').then((m) => m.menuEntry),
  CoreMainMenuHomeDelegate: () => import('./entries').then((m) => m.homeTab),
  CoreQuestionBehaviourDelegate: () => import('./question').then((m) => m.questionBehaviour),
  CoreQuestionDelegate: () => import('./question').then((m) => m.questionType),
  CoreSettingsDelegate: () => import('./entries').then((m) => m.settingsEntry),
  CoreUserDelegate: () => import('./entries').then((m) => m.userEntry),
  CoreUserProfileFieldDelegate: () => import('./profile-field').then((m) => m.profileField),
};

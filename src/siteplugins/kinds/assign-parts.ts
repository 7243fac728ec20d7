import {
  AddonModAssignFeedbackDelegate,
  AddonModAssignSubmissionDelegate,
} from '@/activities/assign/kinds/kinds';
import type { CoreSitePluginsKind } from './kind';

const components = () => import('../parts/assign-parts');

/** A kind of content that people hand in. */
export const assignSubmission: CoreSitePluginsKind<'AddonModAssignSubmissionDelegate'> = {
  isRenderedAtStart: true,
  register({ name, plugin }, join) {
    join(AddonModAssignSubmissionDelegate, {
      name,
      type: plugin.addon,
      isEnabled: async () => true,
      getComponent: async () => (await components()).CoreSitePluginsAssignSubmissionComponent,
    });
  },
};

/** A kind of feedback that those who grade give. */
export const assignFeedback: CoreSitePluginsKind<'AddonModAssignFeedbackDelegate'> = {
  isRenderedAtStart: true,
  register({ name, plugin }, join) {
    join(AddonModAssignFeedbackDelegate, {
      name,
      type: plugin.addon,
      isEnabled: async () => true,
      getComponent: async () => (await components()).CoreSitePluginsAssignFeedbackComponent,
    });
  },
};

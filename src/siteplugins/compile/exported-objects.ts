import type { Type } from '@angular/core';

import { CoreSitePluginsModuleIndexComponent } from '../activity/module-index';
import {
  CoreSitePluginsAssignFeedbackComponent,
  CoreSitePluginsAssignSubmissionComponent,
} from '../parts/assign-parts';
import { CoreSitePluginsBlockComponent } from '../parts/block';
import { CoreSitePluginsCourseFormatComponent } from '../parts/course-format';
import {
  CoreSitePluginsQuestionBehaviourComponent,
  CoreSitePluginsQuestionComponent,
} from '../parts/question';
import { CoreSitePluginsQuizAccessRuleComponent } from '../parts/quiz-access-rule';
import { CoreSitePluginsUserProfileFieldComponent } from '../parts/user-profile-field';

/** The components that stand in for plug-ins, by name. Scripts and markup may use them. */
export async function getSitePluginsExportedObjects(): Promise<Record<string, Type<unknown>>> {
  return {
    CoreSitePluginsModuleIndexComponent,
    CoreSitePluginsBlockComponent,
    CoreSitePluginsCourseFormatComponent,
    CoreSitePluginsQuestionComponent,
    CoreSitePluginsQuestionBehaviourComponent,
    CoreSitePluginsUserProfileFieldComponent,
    CoreSitePluginsQuizAccessRuleComponent,
    CoreSitePluginsAssignFeedbackComponent,
    CoreSitePluginsAssignSubmissionComponent,
  };
}

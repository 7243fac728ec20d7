import type { Type } from '@angular/core';

import { CoreCourseAccessDataType } from '@/services/course/access-type';
import { CoreCourseHelperProvider } from '@/services/course/course-helper';
import { CoreCourseOfflineProvider } from '@/services/course/course-offline';
import { CoreCourseSyncProvider } from '@/services/course/course-sync';
import { CoreCourseLogHelperProvider } from '@/services/course/log-helper';
import { CoreCourseActivityPrefetchHandlerBase } from '@/services/delegates/courses/activity-prefetch-handler-base';
import { CoreCourseFormatDelegateService } from '@/services/delegates/courses/course-format-delegate';
import { CoreCourseModuleDelegateService } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModulePrefetchDelegateService } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreCourseOptionsDelegateService } from '@/services/delegates/courses/course-options-delegate';
import { CoreCourseResourcePrefetchHandlerBase } from '@/services/delegates/courses/resource-prefetch-handler-base';
import { CoreCourseFormatComponent } from './contents/course-format';
import { CoreCourseModuleManualCompletionComponent } from './module/manual-completion';
import { CoreCourseModuleDescriptionComponent } from './module/module-description';
import { CoreCourseUnsupportedModuleComponent } from './module/unsupported-module';
import { CourseForPlugins } from './plugin-services';
import { CoreCourseFormatSingleActivityComponent } from './single-activity/single-activity';

/**
 * The services of courses that scripts of site plug-ins may use, by their names. `getSingletonsInjector` has the one for
 * each class.
 */
export async function getCourseServices(): Promise<Record<string, Type<unknown>>> {
  return {
    CoreCourseProvider: CourseForPlugins,
    CoreCourseHelperProvider,
    CoreCourseLogHelperProvider,
    CoreCourseFormatDelegateService,
    CoreCourseModuleDelegateService,
    CoreCourseModulePrefetchDelegateService,
    CoreCourseOptionsDelegateService,
    CoreCourseOfflineProvider,
    CoreCourseSyncProvider,
  };
}

/** Classes and constants that their scripts may use. */
export async function getCourseExportedObjects(): Promise<Record<string, unknown>> {
  return {
    CoreCourseActivityPrefetchHandlerBase,
    CoreCourseResourcePrefetchHandlerBase,
    CoreCourseUnsupportedModuleComponent,
    CoreCourseFormatSingleActivityComponent,
    CoreCourseAccessDataType,
  };
}

/** Components that their markup may use. */
export async function getCourseStandaloneComponents(): Promise<Type<unknown>[]> {
  return [
    CoreCourseModuleDescriptionComponent,
    CoreCourseModuleManualCompletionComponent,
    CoreCourseFormatComponent,
  ];
}

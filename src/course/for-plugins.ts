import type { Type } from '@angular/core';

/**
 * The services of courses that scripts of site plug-ins may use, by their names. `getSingletonsInjector` has the one for
 * each class.
 */
export async function getCourseServices(): Promise<Record<string, Type<unknown>>> {
  const [
    { CoreCourseProvider },
    { CoreCourseHelperProvider },
    { CoreCourseLogHelperProvider },
    { CoreCourseFormatDelegateService },
    { CoreCourseModuleDelegateService },
    { CoreCourseModulePrefetchDelegateService },
    { CoreCourseOptionsDelegateService },
    { CoreCourseOfflineProvider },
    { CoreCourseSyncProvider },
  ] = await Promise.all([
    import('@/services/course/course'),
    import('@/services/course/course-helper'),
    import('@/services/course/log-helper'),
    import('@/services/delegates/courses/course-format-delegate'),
    import('@/services/delegates/courses/course-module-delegate'),
    import('@/services/delegates/courses/course-module-prefetch-delegate'),
    import('@/services/delegates/courses/course-options-delegate'),
    import('@/services/course/course-offline'),
    import('@/services/course/course-sync'),
  ]);

  return {
    CoreCourseProvider,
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
  const [
    { CoreCourseActivityPrefetchHandlerBase },
    { CoreCourseResourcePrefetchHandlerBase },
    { CoreCourseUnsupportedModuleComponent },
    { CoreCourseFormatSingleActivityComponent },
    { CoreCourseAccessDataType },
  ] = await Promise.all([
    import('@/services/delegates/courses/activity-prefetch-handler-base'),
    import('@/services/delegates/courses/resource-prefetch-handler-base'),
    import('./module/unsupported-module'),
    import('./single-activity/single-activity'),
    import('@/services/course/access-type'),
  ]);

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
  const [description, completion, format] = await Promise.all([
    import('./module/module-description'),
    import('./module/manual-completion'),
    import('./contents/course-format'),
  ]);

  return [
    description.CoreCourseModuleDescriptionComponent,
    completion.CoreCourseModuleManualCompletionComponent,
    format.CoreCourseFormatComponent,
  ];
}

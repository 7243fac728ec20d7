import type { CoreCourseModulePrefetchHandler } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { createLazyInstance } from '@/services/delegates/lazy-instance';
import type { CoreActivityHandler, CoreActivityKind } from './activity-kind';

/** Downloads activities of a type. What courses ask for each of their activities is known at once, all else loads on use. */
export function lazyDownloads(
  kind: CoreActivityKind,
  moduleHandler: CoreActivityHandler,
): CoreCourseModulePrefetchHandler {
  const { modName, component = `mod_${modName}`, updatesNames = /^.*files$/, sync } = kind;
  const { name } = moduleHandler;
  const handler = createLazyInstance<CoreCourseModulePrefetchHandler>(async () => {
    const { ActivityDownloads } = await import('./activity-downloads');

    return kind.downloads?.() ?? new ActivityDownloads(name, await kind.service!());
  });
  handler.setEagerInstance({
    name,
    modName,
    component,
    updatesNames,
    isEnabled: () => moduleHandler.isEnabled(),
    ...(sync && {
      hasUnsentWork: async ({ instance }, siteId) =>
        (await (await sync()).getUnsent(instance, siteId)).length > 0,
      sync: async ({ instance }, _courseId, siteId) =>
        (await sync()).syncActivity(instance, siteId, true),
    }),
  });
  handler.setLazyMethods([
    'prefetch',
    'download',
    'getDownloadSize',
    'getStoredSize',
    'invalidateContent',
    'invalidateModule',
  ]);

  return handler;
}

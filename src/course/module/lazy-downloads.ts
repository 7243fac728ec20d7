import type { CoreCourseModulePrefetchHandler } from '@/services/delegates/courses/course-module-prefetch-delegate';
import type { CoreActivityHandler, CoreActivityKind } from './activity-kind';

/**
 * Downloads activities of a type. What courses ask for each of their activities is answered at once, all else loads on use.
 */
export function lazyDownloads(
  kind: CoreActivityKind,
  moduleHandler: CoreActivityHandler,
): CoreCourseModulePrefetchHandler {
  const { name, modName } = moduleHandler;
  const { component = `mod_${modName}`, sync } = kind;
  const { updatesNames = kind.items ? /^configuration$|^.*files$|^entries$/ : /^.*files$/ } = kind;
  const load = async (): Promise<CoreCourseModulePrefetchHandler> => {
    if (kind.downloads) {
      return kind.downloads();
    }
    const { ActivityDownloads } = await import('./activity-downloads');

    return new ActivityDownloads(name, await kind.service!());
  };

  return {
    name,
    modName,
    component,
    updatesNames,
    isDownloadable: kind.isDownloadable,
    determineStatus: kind.determineStatus,
    isEnabled: () => moduleHandler.isEnabled(),
    prefetch: async (...args) => (await load()).prefetch(...args),
    download: async (...args) => (await load()).download(...args),
    getDownloadSize: async (...args) => (await load()).getDownloadSize(...args),
    getStoredSize: async (...args) => (await load()).getStoredSize?.(...args) ?? 0,
    invalidateContent: async (...args) => (await load()).invalidateContent(...args),
    invalidateModule: async (...args) => (await load()).invalidateModule?.(...args),
    ...(sync && {
      hasUnsentWork: async ({ instance }, siteId) =>
        (await (await sync()).getUnsent(instance, siteId)).length > 0,
      async sync(module, courseId, siteId) {
        const handler = await load();

        return (
          handler.sync?.(module, courseId, siteId) ??
          (await sync()).syncActivity(module.instance, siteId, true)
        );
      },
    }),
  };
}

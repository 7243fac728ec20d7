import { CoreCourseFormatDelegate } from '@/services/delegates/courses/course-format-delegate';
import { CoreUtils } from '@/services/util/utils';
import type { CoreSitePluginsKind } from './kind';

/** A way to lay out the contents of a course. Without a method, it is the list of sections. */
export const courseFormat: CoreSitePluginsKind<'CoreCourseFormatDelegate'> = {
  register({ name, plugin, handlerSchema }, join) {
    join(CoreCourseFormatDelegate, {
      name,
      format: plugin.addon,
      isEnabled: async () => true,
      displayRefresher: () => !CoreUtils.isFalseOrZero(handlerSchema.ptrenabled),
      getComponent: async () =>
        handlerSchema.method
          ? (await import('../parts/course-format')).CoreSitePluginsCourseFormatComponent
          : undefined,
    });
  },
};

import { CoreCourseOptionsDelegate } from '@/services/delegates/courses/course-options-delegate';
import {
  CoreMainMenuDelegate,
  CoreMainMenuHomeDelegate,
} from '@/services/delegates/main-menu-delegate';
import { CoreSettingsDelegate } from '@/services/delegates/settings-delegate';
import {
  CoreUserDelegate,
  CoreUserDelegateContext,
  CoreUserProfileHandlerType,
} from '@/services/delegates/user-delegate';
import { CORE_SITE_PLUGINS_PAGE_NAME } from '../constants';
import { contentPath } from '../content/content-path';
import { openContentPage } from '../content/open-content';
import { type CoreSitePluginsHandler, isPulledToRefresh, titleOf } from '../handler';
import type { CoreSitePluginsKind } from './kind';

/* The kinds of handlers that are an entry in one of the app's lists, and lead to a page with their method's content. */

/** A tab of courses. Its method gets `courseid`. */
export const courseTab: CoreSitePluginsKind<'CoreCourseOptionsDelegate'> = {
  leadsToMethod: true,
  register: (handler, join) =>
    join(CoreCourseOptionsDelegate, {
      ...entryOf(handler, {
        page: `${CORE_SITE_PLUGINS_PAGE_NAME}/${encodeURIComponent(handler.name)}`,
        // The tabs of courses are words.
        icon: undefined,
      }),
      isEnabledForCourse: async ({ id }) => isAllowed(handler, 'courses', id),
    }),
};

/** An entry of the main menu. It stands behind "more": the tabs stay as people know them. */
export const menuEntry: CoreSitePluginsKind<'CoreMainMenuDelegate'> = {
  leadsToMethod: true,
  register: (handler, join) =>
    join(CoreMainMenuDelegate, entryOf(handler, { page: pageOf(handler), onlyInMore: true })),
};

/** A tab of the home screen. */
export const homeTab: CoreSitePluginsKind<'CoreMainMenuHomeDelegate'> = {
  leadsToMethod: true,
  register(handler, join) {
    const method = [handler.plugin.component, handler.handlerSchema.method ?? ''];
    const page = [CORE_SITE_PLUGINS_PAGE_NAME, 'homecontent', ...method.map(encodeURIComponent)];
    join(CoreMainMenuHomeDelegate, entryOf(handler, { page: page.join('/') }));
  },
};

/** A page of the account's preferences. */
export const settingsEntry: CoreSitePluginsKind<'CoreSettingsDelegate'> = {
  leadsToMethod: true,
  register: (handler, join) =>
    join(CoreSettingsDelegate, entryOf(handler, { page: pageOf(handler) })),
};

/** An entry of profiles, and of the user menu. Its method gets `userid`, and in a course `courseid`. */
export const userEntry: CoreSitePluginsKind<'CoreUserDelegate'> = {
  leadsToMethod: true,
  register(handler, join) {
    const { plugin, handlerSchema, initResult } = handler;
    const open = (userid: number, courseid?: number) =>
      openContentPage(plugin.component, handlerSchema.method ?? '', {
        title: titleOf(handler),
        args: { courseid, userid },
        initResult,
        ptrEnabled: isPulledToRefresh(handler),
      });

    join(CoreUserDelegate, {
      ...entryOf(handler, {
        action: (_event: Event, user: { id: number }, _context: unknown, courseId?: number) =>
          open(user.id, courseId),
      }),
      type: CoreUserProfileHandlerType.LIST_ITEM,
      isEnabledForContext: async (context, courseId = 0) =>
        context !== CoreUserDelegateContext.COURSE || isAllowed(handler, 'courses', courseId),
      isEnabledForUser: async ({ id }) => isAllowed(handler, 'users', id),
    });
  },
};

function entryOf<Target extends object>(handler: CoreSitePluginsHandler, target: Target) {
  const { priority, displaydata } = handler.handlerSchema;
  const data = {
    title: titleOf(handler),
    icon: displaydata?.icon ?? 'fas-puzzle-piece',
    class: displaydata?.class,
    ...target,
  };

  return { name: handler.name, priority, isEnabled: async () => true, getDisplayData: () => data };
}

const pageOf = ({ plugin, handlerSchema }: CoreSitePluginsHandler) =>
  contentPath(plugin.component, handlerSchema.method ?? '', {});

const isAllowed = ({ initResult }: CoreSitePluginsHandler, list: 'courses' | 'users', id: number) =>
  initResult.restrict?.[list]?.map(Number).includes(id) ?? true;

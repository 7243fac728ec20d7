import { type EnvironmentProviders, provideAppInitializer } from '@angular/core';

import { CoreSites } from '@/services/sites/sites';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { type CoreSiteNeeds, hasCourseOption, meetsNeeds } from './site-needs';
import {
  CoreUserDelegate,
  CoreUserDelegateContext,
  type CoreUserProfileDisplayData,
  type CoreUserProfileHandler,
  CoreUserProfileHandlerType,
} from './user-delegate';

/** Whom an entry is about, and where it shows. */
export interface CoreShownUser {
  user: CoreUserProfileRecord;
  /** Whether that is the person who is signed in. */
  isOwn: boolean;
  context: CoreUserDelegateContext;
  /** In the context of a course. */
  courseId?: number;
}

/** An entry of profiles and of the user menu. `title` is the key of a text. */
export interface CoreUserEntry
  extends Pick<CoreUserProfileDisplayData, 'icon' | 'title' | 'class'>, CoreSiteNeeds {
  /** As in "AddonNotes". Sites switch it off as "CoreUserDelegate_AddonNotes". */
  name: string;
  /** Higher ones come first. */
  priority?: number;
  /** An entry of the list when absent. */
  type?: CoreUserProfileHandlerType;
  /** Where it shows: on profiles, on those in a course, in the user menu. Everywhere when absent. */
  contexts?: CoreUserDelegateContext[];
  /** What the site calls it among what people can see in a course, as in "notes". Courses without that don't show it. */
  courseOption?: string;
  /** Whether it is only for people themselves. */
  isOwnOnly?: boolean;
  /** Whether it shows for this person there. */
  isEnabledFor?(shown: CoreShownUser): boolean | Promise<boolean>;
  /** Whether what `isEnabledFor` answers stays true until the account or its site changes. */
  cacheEnabled?: boolean;
  open(shown: CoreShownUser): unknown;
}

/**
 * Adds an entry to profiles, to the user menu, or to both.
 *
 *     provideUserEntry({
 *       name: 'AddonNotes',
 *       icon: 'fas-receipt',
 *       title: 'addon.notes.notes',
 *       priority: 200,
 *       contexts: [CoreUserDelegateContext.COURSE],
 *       needs: 'core_notes_get_course_notes',
 *       courseOption: 'notes',
 *       open: ({ user, courseId }) =>
 *         CoreNavigator.navigateToSitePath('notes', { params: { courseId, userId: user.id } }),
 *     })
 */
export function provideUserEntry(entry: CoreUserEntry): EnvironmentProviders {
  return provideAppInitializer(() =>
    CoreUserDelegate.registerHandler(new CoreUserEntryHandler(entry)),
  );
}

class CoreUserEntryHandler implements CoreUserProfileHandler {
  readonly name: string;
  readonly priority: number;
  readonly type: CoreUserProfileHandlerType;
  readonly cacheEnabled: boolean;

  constructor(private readonly entry: CoreUserEntry) {
    this.name = entry.name;
    this.priority = entry.priority ?? 0;
    this.type = entry.type ?? CoreUserProfileHandlerType.LIST_ITEM;
    this.cacheEnabled = !!entry.cacheEnabled;
  }

  isEnabled(): Promise<boolean> {
    return meetsNeeds(this.entry);
  }

  async isEnabledForContext(context: CoreUserDelegateContext, courseId?: number): Promise<boolean> {
    const { contexts, courseOption } = this.entry;
    if (contexts && !contexts.includes(context)) {
      return false;
    }
    const isInCourse = context === CoreUserDelegateContext.COURSE;

    return !isInCourse || !courseOption || hasCourseOption(courseId, courseOption);
  }

  async isEnabledForUser(
    user: CoreUserProfileRecord,
    context: CoreUserDelegateContext,
    courseId?: number,
  ): Promise<boolean> {
    const { isOwnOnly, isEnabledFor } = this.entry;
    const isOwn = isOwnUser(user);

    return (!isOwnOnly || isOwn) && (isEnabledFor?.({ user, isOwn, context, courseId }) ?? true);
  }

  getDisplayData(): CoreUserProfileDisplayData {
    const { icon, title, class: cssClass, open } = this.entry;

    return {
      icon,
      title,
      class: cssClass,
      action: (event, user, context, courseId) => {
        event.preventDefault();
        event.stopPropagation();
        void open({ user, isOwn: isOwnUser(user), context, courseId });
      },
    };
  }
}

const isOwnUser = ({ id }: CoreUserProfileRecord) => id === CoreSites.getCurrentSiteUserId();

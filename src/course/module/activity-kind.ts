import type { Type } from '@angular/core';
import type { Routes } from '@angular/router';

import type { CoreActivityProvider } from '@/services/course/activity-provider';
import type { CoreActivitySync } from '@/services/course/activity-sync';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import type { CoreCourseModulePrefetchHandler } from '@/services/delegates/courses/course-module-prefetch-delegate';
import type { CoreLink } from '@/services/delegates/link';
import type { CoreContentLinksHandler } from '@/services/delegates/links/link-handler';
import type { CoreNotificationTap } from '@/services/delegates/notification-tap';
import { meetsNeeds } from '@/services/delegates/site-needs';
import type { FeaturePages } from '@/services/navigation/feature-pages';

/** What the app knows of a type of activity before somebody opens one. Its code loads on use. */
export interface CoreActivityKind extends Pick<
  CoreCourseModulePrefetchHandler,
  'isDownloadable' | 'determineStatus' | 'updatesNames'
> {
  /** What sites call it, as in "choice". */
  modName: string;
  /** The name of its handlers, when it isn't made of `modName`, as in "AddonModChoice". */
  name?: string;
  /** The owner of its files and stored answers, when it isn't as in "mod_choice". */
  component?: string;
  /** What shows it on its screen. Absent where it has none. */
  main?: () => Promise<Type<unknown>>;
  /** What activities of the type can do. When absent, the same as most in which people take part. */
  features?: Record<string, unknown>;
  /** The site's function without which there are no such activities; `mod_choice_get_choice` when absent, none when empty. */
  needs?: string;
  /** Shows it in its course, when that takes more than its name and icon. What has code in it loads on use. */
  handler?: new (kind: CoreActivityKind) => CoreActivityHandler;

  /** Its service. Downloads keep what its `storeContent` reads; without a service, there are none. */
  service?: () => Promise<CoreActivityProvider>;
  /** In place of the service: what downloads it. */
  downloads?: () => Promise<CoreCourseModulePrefetchHandler>;
  /** What sends the work that people do in it. Absent where they only read. */
  sync?: () => Promise<CoreActivitySync>;

  /** How links name the activity's own id, as in "q". They may always name the module by "id". */
  instanceIdParam?: string;
  /** Whether it takes links to somebody's grade in it: one's own shows on its screen. */
  hasGradeLinks?: boolean;
  /** The name of what opens links to it, when it isn't as in "AddonModChoiceIndexLinkHandler". */
  indexLinkName?: string;
  /** In place of that: opens links to it, where that takes more. */
  indexLinkHandler?: CoreContentLinksHandler;

  /** Links to more of it than its screen. Sites that switch the activity off don't offer them. */
  links?: CoreLink[];
  /** The notifications of the site's activity whose tap it answers itself. */
  taps?: Omit<CoreNotificationTap, 'component'>[];

  /** Its other pages, such as an editor. They open on top of its screen. */
  pages?: FeaturePages;
  /** Other routes, below its path: `(path) => listRoutes({ path: `${path}/people`, … }, …)`. */
  routes?: (path: string) => Routes;
  /**
   * The pages of its items, where `main` is a list of them (`CoreActivityListBase`). They open beside the list where there
   * is room, else on top of it. The last one shows an item, the others edit it.
   */
  items?: FeaturePages;
  /** The path at which an item opens by a link, without its list, when it isn't the same as in `items`. */
  itemLinkPath?: string;
}

/** Shows activities of a type in their course, and opens them. */
export class CoreActivityHandler extends CoreCourseModuleHandlerBase {
  readonly modName: string;

  constructor(protected readonly kind: CoreActivityKind) {
    super();
    this.modName = kind.modName;
    this.supportedFeatures = kind.features ?? this.supportedFeatures;
    this.isList = !!kind.items;
  }

  override get name(): string {
    return this.kind.name ?? super.name;
  }

  override isEnabled(): Promise<boolean> {
    const { modName, needs = `mod_${modName}_get_${modName}` } = this.kind;

    return meetsNeeds({ needs });
  }

  async getMainComponent(): Promise<Type<unknown> | undefined> {
    return this.kind.main?.();
  }
}

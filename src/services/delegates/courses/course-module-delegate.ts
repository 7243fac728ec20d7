import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreNavigator, type CoreSiteNavigationOptions } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreDelegate, type CoreDelegateHandler } from '../delegate';
import { CoreSitePluginsState } from '../site-plugins';

/** What is handed to the page of a module, and where to go on from there. */
export type CoreCourseModuleNavigationOptions = Pick<
  CoreSiteNavigationOptions,
  'params' | 'nextNavigation' | 'replace'
>;

/** What a tap does. Who opens the module from elsewhere may have more for its page. */
type ModuleAction = (
  event: Event,
  module: CoreCourseModuleData,
  courseId: number,
  options?: CoreCourseModuleNavigationOptions,
) => unknown;

export interface CoreCourseModuleButton {
  icon: string;
  /** The key of a text, which gets the title as `$a`. */
  label: string;
  hidden?: boolean;
  action: ModuleAction;
}

/** How a module is shown in its course. The handler may change the record later: screens show that. */
export interface CoreCourseModuleDisplayData {
  icon?: string;
  /** May hold markup. */
  title: string;
  a11yTitle?: string;
  class?: string;
  /** Absent for a module that can't be opened. */
  action?: ModuleAction;
  button?: CoreCourseModuleButton;
  buttons?: CoreCourseModuleButton[];
  showDownloadButton?: boolean;
  /** May hold markup. */
  extraBadge?: string;
  loading?: boolean;
  spinner?: boolean;
  /** Whether the module is part of the page, as a text between others, and no entry of its own. */
  hasCustomCmListItem?: boolean;
  /** Told whenever the module's download status changes. */
  updateStatus?(status: string): void;
  /** Told when the module is no longer shown. */
  onDestroy?(): void;
}

export interface CoreCourseModuleHandler extends CoreDelegateHandler {
  /** The type of module, as in "forum". */
  modName: string;
  /** What modules of the type can do, by the `FEATURE_...` names of `CoreConstants`. */
  supportedFeatures: Record<string, unknown>;
  getData(
    module: CoreCourseModuleData,
    courseId: number,
    sectionId?: number,
    forCoursePage?: boolean,
  ): CoreCourseModuleDisplayData | Promise<CoreCourseModuleDisplayData>;
  /** The component of the module's page; nothing when it has none. */
  getMainComponent(): Promise<Type<unknown> | undefined>;
  /** Whether a course that is one single activity has pull-to-refresh around it. Yes when absent. */
  displayRefresherInSingleActivity?(): boolean;
  /** Whether people can mark it as done also where conditions aren't shown. No when absent. */
  manualCompletionAlwaysShown?(module: CoreCourseModuleData): Promise<boolean>;
  getIconSrc?(
    module?: CoreCourseModuleData,
    modicon?: string,
  ): string | undefined | Promise<string | undefined>;
}

/** The types of modules that the app can open. */
@Injectable({ providedIn: 'root' })
export class CoreCourseModuleDelegateService extends CoreDelegate<CoreCourseModuleHandler> {
  constructor() {
    super('CoreCourseModuleDelegate', 'modName');
  }

  /** How to show a module; without a handler, or when that fails, as a plain entry that leads to its preview. */
  async getModuleDataFor(
    modname: string,
    module: CoreCourseModuleData,
    courseId: number,
    sectionId?: number,
    forCoursePage?: boolean,
  ): Promise<CoreCourseModuleDisplayData> {
    await this.ready();
    const handler = this.getHandler(modname);
    try {
      const data = await handler?.getData(module, courseId, sectionId, forCoursePage);
      return data ?? getPlainModuleData(module);
    } catch (error) {
      this.logger.error(`${handler!.name} could not show a module`, error);
      return getPlainModuleData(module);
    }
  }

  /** What the type says about a feature, else the default. */
  supportsFeature<Value>(modname: string, feature: string, defaultValue: Value): Value {
    return (this.getHandler(modname)?.supportedFeatures[feature] as Value) ?? defaultValue;
  }

  /** Whether the app knows the type, but the site doesn't want it there. */
  isModuleDisabledInSite(modname: string): boolean {
    const site = CoreSites.getCurrentSite();

    return this.findRegistered(modname).some(({ name }) =>
      site?.isFeatureDisabled(this.featurePrefix + name),
    );
  }

  /** Whether people can mark the module as done also where conditions aren't shown. */
  async manualCompletionAlwaysShown(module: CoreCourseModuleData): Promise<boolean> {
    await this.ready();
    const handler = this.getHandler(module.modname);

    return (await handler?.manualCompletionAlwaysShown?.(module)) ?? false;
  }

  /** The component of a module's page; nothing when the app can't show modules of this type. */
  async getMainComponent(modname: string): Promise<Type<unknown> | undefined> {
    await this.readyFor(modname);

    return this.getHandler(modname)?.getMainComponent();
  }

  /** Resolves when it is known whether the app can show this type, which may be that of a site's plug-in. */
  async readyFor(modname: string): Promise<void> {
    await this.ready();
    if (!this.getHandler(modname)) {
      await CoreSitePluginsState.whenStarted();
    }
  }

  /** Whether people can pull to refresh a course that is one single module of this type. */
  displayRefresherInSingleActivity(modname: string): boolean {
    return this.getHandler(modname)?.displayRefresherInSingleActivity?.() ?? true;
  }

  /** The picture of a module, of which `modicon` is the site's. */
  async getModuleIconSrc(
    modname: string,
    modicon?: string,
    module?: CoreCourseModuleData,
  ): Promise<string> {
    await this.ready();
    const icon = await this.getHandler(modname)?.getIconSrc?.(module, modicon);

    return icon ?? CoreCourse.getModuleIconSrc(modname, modicon);
  }
}

export const CoreCourseModuleDelegate = makeSingleton(CoreCourseModuleDelegateService);

/** An entry that leads to a page about the module, not to the module itself. */
export function getPlainModuleData(module: CoreCourseModuleData): CoreCourseModuleDisplayData {
  return {
    icon: CoreCourse.getModuleIconSrc(module.modname, module.modicon),
    title: module.name,
    class: `core-course-module-${module.modname}`,
    action: (event, { id }, courseId, { replace } = {}) =>
      openModulePage(event, `course/${courseId}/${id}/module-preview`, {
        params: { module },
        replace,
      }),
  };
}

/** Opens a page for a tap that nobody else should see. */
export function openModulePage(
  event: Event,
  path: string,
  options: CoreSiteNavigationOptions,
): Promise<boolean> {
  event.preventDefault();
  event.stopPropagation();

  return CoreNavigator.navigateToSitePath(path, options);
}

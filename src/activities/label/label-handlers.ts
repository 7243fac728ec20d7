/*
 * Tells the course how to present a label and how to treat links to it. The label's text is its
 * whole content, so the handler passes the description on as the title and leaves the icon, the
 * spoken title and the main component empty.
 */
import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import type { CoreCourseModuleDisplayData } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { RESOURCE_FEATURES } from '@/services/delegates/courses/resource-features';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';

/** Shows labels in their course, where they are no entries but texts. */
@Injectable({ providedIn: 'root' })
export class AddonModLabelModuleHandlerService extends CoreCourseModuleHandlerBase {
  readonly provider = { modName: 'label' };
  /**
   * The spread comes first, so the three entries after it win over the shared ones for resources.
   * Viewing a label doesn't count towards completion here.
   */
  override supportedFeatures = {
    ...RESOURCE_FEATURES,
    [CoreConstants.FEATURE_IDNUMBER]: true,
    [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: false,
    [CoreConstants.FEATURE_NO_VIEW_LINK]: true,
  };

  /**
   * The default covers only an undefined description, which then gives an empty title.
   */
  override async getData({
    description = '',
  }: CoreCourseModuleData): Promise<CoreCourseModuleDisplayData> {
    return {
      icon: '',
      title: description,
      a11yTitle: '',
      class: 'addon-mod-label-handler',
      hasCustomCmListItem: true,
    };
  }

  /** Labels have no screen. */
  async getMainComponent(): Promise<undefined> {
    return undefined;
  }

  /**
   * Empty, in line with the icon in getData.
   */
  override async getIconSrc(): Promise<string> {
    return '';
  }

  /**
   * Answers yes for every label, without looking at the module.
   */
  override async manualCompletionAlwaysShown(): Promise<boolean> {
    return true;
  }
}

export const AddonModLabelModuleHandler = makeSingleton(AddonModLabelModuleHandlerService);

/** Opens links to labels: their course, where they stand. */
export const AddonModLabelIndexLinkHandler = new CoreContentLinksModuleIndexHandler(
  'AddonModLabel',
  'label',
  'l',
);

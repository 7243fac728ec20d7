import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { CoreCourse } from '@/services/course/course';
import { GRADED_ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
  idFrom,
} from '@/services/delegates/links/link-handler';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';
import type { CoreTagAreaHandler } from '@/services/delegates/tag-area-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { type CoreTagFeedItem, CoreTagHelper } from '@/social/tag/tag-helper';
import { ADDON_MOD_GLOSSARY_PAGE_NAME, AddonModGlossary } from './glossary-service';

const FEATURE_NAME = 'CoreCourseModuleDelegate_AddonModGlossary';
const readingStrategy = CoreSitesReadingStrategy.CACHE_FIRST;

/** Shows glossaries in their course, and opens them. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryModuleHandlerService extends CoreCourseModuleHandlerBase {
  readonly provider = AddonModGlossary;
  override supportedFeatures = {
    ...GRADED_ACTIVITY_FEATURES,
    [CoreConstants.FEATURE_GROUPS]: false,
    [CoreConstants.FEATURE_GROUPINGS]: false,
    [CoreConstants.FEATURE_RATE]: true,
    [CoreConstants.FEATURE_PLAGIARISM]: true,
    [CoreConstants.FEATURE_MOD_PURPOSE]: 'collaboration',
  };

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./index/glossary-index')).AddonModGlossaryIndexComponent;
  }
}

export const AddonModGlossaryModuleHandler = makeSingleton(AddonModGlossaryModuleHandlerService);

/** The entry to which an address leads; nothing when it leads to the glossary itself. */
const entryIdFrom = (params: Record<string, string>) =>
  idFrom(params, params['mode'] === 'entry' ? 'hook' : 'eid');

/** Opens links to glossaries, but leaves those to an entry to the next handler. */
export class AddonModGlossaryIndexLinkHandler extends CoreContentLinksModuleIndexHandler {
  constructor() {
    super('AddonModGlossary', 'glossary', 'g');
  }

  override async isEnabled(
    _siteId: string,
    _url: string,
    params: Record<string, string>,
  ): Promise<boolean> {
    return !entryIdFrom(params);
  }
}

/** Opens links to entries. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryEntryLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'AddonModGlossaryEntryLinkHandler';
  pattern = /\/mod\/glossary\/(showentry|view)\.php.*([&?](eid|hook)=\d+)/;
  override featureName = FEATURE_NAME;

  getActions(
    _siteIds: string[],
    _url: string,
    params: Record<string, string>,
  ): CoreContentLinksActionData[] {
    const entryId = entryIdFrom(params);

    return entryId ? [{ action: (siteId) => this.open(entryId, siteId) }] : [];
  }

  private async open(entryId: number, siteId?: string): Promise<void> {
    await CoreDomUtils.showOperationModals('core.loading', true, async () => {
      const { entry } = await AddonModGlossary.getEntry(entryId, { siteId, readingStrategy });
      const options = { siteId, readingStrategy };
      const { id, course } = await CoreCourse.getModuleBasicInfoByInstance(
        entry.glossaryid,
        'glossary',
        options,
      );
      const params = { courseId: course, cmId: id };
      const path = `${ADDON_MOD_GLOSSARY_PAGE_NAME}/entry/${entryId}`;
      await CoreNavigator.navigateToSitePath(path, { siteId, params });
    });
  }
}

export const AddonModGlossaryEntryLinkHandler = makeSingleton(
  AddonModGlossaryEntryLinkHandlerService,
);

/** Opens links that add an entry. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryEditLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'AddonModGlossaryEditLinkHandler';
  pattern = /\/mod\/glossary\/edit\.php.*([?&](cmid)=\d+)/;
  override featureName = FEATURE_NAME;

  getActions(
    _siteIds: string[],
    _url: string,
    params: Record<string, string>,
  ): CoreContentLinksActionData[] {
    const cmId = idFrom(params, 'cmid');

    return cmId ? [{ action: (siteId) => this.open(cmId, siteId) }] : [];
  }

  private async open(cmId: number, siteId?: string): Promise<void> {
    await CoreDomUtils.showOperationModals('core.loading', true, async () => {
      const { course } = await CoreCourse.getModuleBasicInfo(cmId, { siteId, readingStrategy });
      const path = `${ADDON_MOD_GLOSSARY_PAGE_NAME}/${course}/${cmId}/entry/new`;
      await CoreNavigator.navigateToSitePath(path, { siteId });
    });
  }
}

export const AddonModGlossaryEditLinkHandler = makeSingleton(
  AddonModGlossaryEditLinkHandlerService,
);

/** Lists entries that carry a tag. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryTagAreaHandlerService implements CoreTagAreaHandler {
  readonly name = 'AddonModGlossaryTagAreaHandler';
  readonly type = 'mod_glossary/glossary_entries';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  parseContent(content: string): CoreTagFeedItem[] {
    return CoreTagHelper.parseFeedContent(content);
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('@/social/tag/components/tag-feed')).CoreTagFeedComponent;
  }
}

export const AddonModGlossaryTagAreaHandler = makeSingleton(AddonModGlossaryTagAreaHandlerService);

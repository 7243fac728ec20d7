import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import type { CoreContentLinksActionData } from '@/services/delegates/links/link-handler';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';

/** Takes links to subsections. They have no page: their course opens there. */
@Injectable({ providedIn: 'root' })
export class AddonModSubsectionIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  constructor() {
    super('AddonModSubsection', 'subsection', 'id');
    this.name = 'AddonModSubsectionLinkHandler';
  }

  override getActions(
    _siteIds: string[],
    _url: string,
    { id }: Record<string, string>,
    courseId?: number,
  ): CoreContentLinksActionData[] {
    return [{ action: (siteId) => this.open(Number(id), courseId, siteId) }];
  }

  /** Shows a section in its course, which may be open already. */
  async openSubsection(sectionId: number, courseId: number, siteId?: string): Promise<void> {
    const params = { sectionId };
    if ((siteId && !CoreSites.isCurrentSite(siteId)) || !CoreCourse.currentViewIsCourse(courseId)) {
      const { CoreCourseHelper } = await import('@/services/course/course-helper');
      await CoreCourseHelper.getAndOpenCourse(courseId, params, siteId);
    } else {
      CoreCourse.selectCourseTab('', params);
    }
  }

  private async open(cmId: number, courseId?: number, siteId?: string): Promise<void> {
    const loading = await CoreLoadings.show();
    try {
      const module = await CoreCourse.getModule(cmId, courseId, {
        siteId,
        readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
      });
      await this.openSubsection(ownSectionOf(module), module.course, siteId);
    } catch (error) {
      await CoreDomUtils.showErrorModalDefault(error, 'core.contentlinks.erroropen', true);
    } finally {
      await loading.dismiss();
    }
  }
}

export const AddonModSubsectionIndexLinkHandler = makeSingleton(
  AddonModSubsectionIndexLinkHandlerService,
);

/** The record's `section` is the one around the subsection. */
function ownSectionOf({ customdata, section }: CoreCourseModuleData): number {
  return Number(CoreText.parseJSON<{ sectionid?: number }>(customdata)?.sectionid) || section;
}

import { Injectable } from '@angular/core';

import { CorePlatform } from '@/platform/platform';
import { makeSingleton } from '@/platform/singleton';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { AddonModLti } from './lti-service';

/** Opens tools, and follows what people do there. */
@Injectable({ providedIn: 'root' })
export class AddonModLtiHelperProvider {
  /** The tools that somebody has opened and not completed yet, by account and module. */
  private readonly pending = new Map<string, { siteId: string; module: CoreCourseModuleData }>();

  constructor() {
    this.watchPendingCompletions();
  }

  /** Opens a tool in the browser, where the person is signed in. Tells when that can't be done. */
  async getDataAndLaunch(courseId: number, module: CoreCourseModuleData): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId();
    try {
      await CoreLoadings.showErrand(async () => {
        const { endpoint, parameters } = await AddonModLti.getLaunchData(module.instance);
        const fields = Object.fromEntries(parameters.map(({ name, value }) => [name, value]));
        await CoreUtils.postInBrowser(endpoint, fields);
      });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      return;
    }

    this.pending.set(`${siteId} ${module.id}`, { siteId, module });
    await CoreUtils.ignoreErrors(AddonModLti.logView(module.instance, courseId));
    await CoreCourse.checkModuleCompletion(courseId, module.completiondata);
  }

  /** Whoever comes back from a tool may have completed it there. */
  watchPendingCompletions(): void {
    CorePlatform.resume.subscribe(() => {
      for (const [key, { siteId, module }] of this.pending) {
        if (module.completiondata?.state) {
          this.pending.delete(key);
        } else if (CoreSites.isCurrentSite(siteId)) {
          void CoreCourse.checkModuleCompletion(module.course, module.completiondata);
        }
      }
    });
  }
}

export const AddonModLtiHelper = makeSingleton(AddonModLtiHelperProvider);

import { Directive, ElementRef, inject } from '@angular/core';

import type { CoreCourseRecord } from '@/services/course/course.contract';
import { CoreCourses } from '@/services/course/courses';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { tellReaders } from '@/services/dialogs/read-failure';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import type { CoreCoursesListCourse } from './course-list-item';

/** Kept on this device for each account, so that the switch stays as it is from one category to the next. */
const SHOW_DOWNLOAD = 'CoreCoursesShowDownload';

/** What the pages have in common that list courses of the site: the two switches in their menus, and their errors. */
@Directive()
export abstract class CoreCoursesPageBase {
  courses: CoreCoursesListCourse[] = [];
  showOnlyEnrolled = false;
  downloadEnabled = false;
  downloadCourseEnabled = false;
  downloadCoursesEnabled = false;
  searchEnabled = false;
  /** Why there is nothing to show. */
  errorMessage?: string;

  protected readonly site = CoreSites.getRequiredCurrentSite();
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    listen(CoreEvents.SITE_UPDATED, () => this.readSwitches(), this.site.id);
    this.readSwitches();
    void this.site
      .getLocalSiteConfig(SHOW_DOWNLOAD, false)
      .then((isOn) => (this.downloadEnabled = isOn));
  }

  protected async toggleDownload(): Promise<void> {
    await this.site.setLocalSiteConfig(SHOW_DOWNLOAD, this.downloadEnabled);
  }

  /** Shows at once what is stored, of whatever age, and then what the site says now. */
  protected async loadInSteps(
    load: (readingStrategy?: CoreSitesReadingStrategy) => Promise<void>,
  ): Promise<void> {
    await load(CoreSitesReadingStrategy.CACHE_FIRST);
    if (!this.errorMessage) {
      await load();
    }
  }

  /** Adds to the courses in which the person takes part how far they are. */
  protected async addOwnData(
    courses: CoreCourseRecord[],
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreCoursesListCourse[]> {
    const ownCourses = await CoreUtils.ignoreErrors(CoreCourses.getUserCourses(options), []);
    const ownById = new Map(ownCourses.map((course) => [course.id, course]));

    return courses.map((course) => ({ ...course, ...ownById.get(course.id) }));
  }

  /** What is shown stays when another load fails. Without anything, the page itself says why. */
  protected showFailure(error: unknown, defaultKey: string, hasContent: boolean): void {
    if (hasContent) {
      void tellReaders(this.element, error, defaultKey);
    } else {
      this.errorMessage = CoreDomUtils.getErrorMessage(error) || Translate.instant(defaultKey);
    }
  }

  private readSwitches(): void {
    this.searchEnabled = !CoreCourses.isSearchCoursesDisabledInSite(this.site);
    this.downloadCourseEnabled = !CoreCourses.isDownloadCourseDisabledInSite(this.site);
    this.downloadCoursesEnabled = !CoreCourses.isDownloadCoursesDisabledInSite(this.site);
  }
}

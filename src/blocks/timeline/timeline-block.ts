import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreEnrolledCourseRecord } from '@/services/course/course.contract';
import { CoreCourses } from '@/services/course/courses';
import { CoreCoursesHelper } from '@/services/course/courses-helper';
import { CoreBlockComponentBase } from '@/services/delegates/blocks/block-component-base';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { tellReaders } from '@/services/dialogs/read-failure';
import { CoreSilentError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreLatest } from '@/services/util/latest';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreComboboxComponent } from '@/ui/form-controls/combobox';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSearchBoxComponent } from '@/ui/search-box/search-box';
import { AddonBlockTimelineEventsComponent } from './events';
import { DATE_FILTERS, DEFAULT_FILTER, findFilter, STATUS_FILTERS } from './filters';
import { AddonBlockTimelineSection } from './section';
import { AddonBlockTimeline, type AddonBlockTimelinePage } from './timeline';

/** What somebody has chosen, kept on this device for each account. */
const FILTER = 'AddonBlockTimelineFilter';
const SORT = 'AddonBlockTimelineSort';

/** Each value also ends the key of its name. */
export enum AddonBlockTimelineSort {
  ByDates = 'sortbydates',
  ByCourses = 'sortbycourses',
}

/** What the person has to do in a period, by date or by course. */
@Component({
  selector: 'addon-block-timeline',
  templateUrl: './timeline-block.html',
  styleUrl: './timeline-block.scss',
  imports: [
    AddonBlockTimelineEventsComponent,
    CoreComboboxComponent,
    CoreEmptyBoxComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreSearchBoxComponent,
    IonSelectOption,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonBlockTimelineComponent extends CoreBlockComponentBase {
  sort = AddonBlockTimelineSort.ByDates;
  filter = DEFAULT_FILTER;
  search = '';
  sections: AddonBlockTimelineSection[] = [];

  protected readonly AddonBlockTimelineSort = AddonBlockTimelineSort;
  protected readonly sortOptions = Object.values(AddonBlockTimelineSort);
  protected readonly statusFilterOptions = STATUS_FILTERS;
  protected readonly dateFilterOptions = DATE_FILTERS;
  /** Whether the lists of the latest choice are still on their way. */
  protected isWaiting = true;
  /** Why there are none. */
  protected errorMessage?: string;

  protected override fetchContentDefaultError = Translate.instant(
    'addon.block_timeline.errorloadingevents',
  );

  private readonly site = CoreSites.getRequiredCurrentSite();
  protected readonly canSearch = this.site.isVersionGreaterEqualThan('4.0');
  private readonly latest = new CoreLatest();
  private hasChoices = false;

  constructor() {
    super('AddonBlockTimelineComponent');
  }

  override async invalidateContent(): Promise<void> {
    const { id } = this.site;
    await Promise.all([
      AddonBlockTimeline.invalidateActionEventsByTimesort(id),
      AddonBlockTimeline.invalidateActionEventsByCourses(id),
      CoreCourses.invalidateUserCourses(id),
    ]);
  }

  /** Something may have been done meanwhile. */
  override async pageDidReturn(): Promise<void> {
    await this.readAgain();
  }

  protected override async fetchContent(): Promise<void> {
    if (!this.hasChoices) {
      await this.readChoices();
      // What is stored comes at once; then the site is asked.
      await this.showEvents(CoreSitesReadingStrategy.CACHE_FIRST);
      if (this.errorMessage) {
        return;
      }
    }
    await this.showEvents();
  }

  protected async filterChanged(value: unknown): Promise<void> {
    this.filter = String(value);
    void this.site.setLocalSiteConfig(FILTER, value);
    await this.showOthers();
  }

  protected async sortChanged(value: unknown): Promise<void> {
    this.sort = value as AddonBlockTimelineSort;
    void this.site.setLocalSiteConfig(SORT, value);
    await this.showOthers();
  }

  protected async searchChanged(text: string): Promise<void> {
    this.search = text;
    await this.showOthers();
  }

  protected async loadMore(section: AddonBlockTimelineSection): Promise<void> {
    try {
      await section.loadMore();
    } catch (error) {
      void tellReaders(this.element, error, this.fetchContentDefaultError);
    }
  }

  /** Shows what fits the choices, in place of what was there. */
  protected async showOthers(): Promise<void> {
    this.isWaiting = true;
    await this.showEvents();
  }

  private async readChoices(): Promise<void> {
    [this.sort, this.filter] = await Promise.all([
      this.site.getLocalSiteConfig(SORT, this.sort),
      this.site.getLocalSiteConfig(FILTER, this.filter),
    ]);
    this.hasChoices = true;
  }

  private async showEvents(readingStrategy?: CoreSitesReadingStrategy): Promise<void> {
    try {
      const sections = await this.latest.run(() => this.readSections(readingStrategy));
      this.sections = sections.filter(({ count }) => count);
      this.errorMessage = undefined;
    } catch (error) {
      if (error instanceof CoreSilentError) {
        return;
      }
      // What is there stays. Without anything, "nothing to do" would be wrong.
      if (!this.isWaiting && !this.errorMessage) {
        throw error;
      }
      this.logger.warn('The events could not be read', error);
      this.errorMessage = CoreDomUtils.getErrorMessage(error) ?? this.fetchContentDefaultError;
    }
    this.isWaiting = false;
  }

  private async readSections(
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<AddonBlockTimelineSection[]> {
    const { search } = this;
    const filter = findFilter(this.filter);
    const options = { siteId: this.site.id, readingStrategy, search };
    const lists =
      this.sort === AddonBlockTimelineSort.ByDates ? [{}] : await this.readCourses(options);
    const sections = lists.map(
      (list) => new AddonBlockTimelineSection({ ...options, ...list, filter }),
    );
    // Lists that somebody has made longer stay so.
    const countOf = ({ course }: AddonBlockTimelineSection) =>
      this.isWaiting ? 0 : this.sections.find((shown) => shown.course?.id === course?.id)?.count;
    await Promise.all(sections.map((section) => section.loadMore(countOf(section))));

    return sections;
  }

  /** The courses that have something to do, each with the first of it. Hidden and future ones are left out. */
  private async readCourses(
    options: CoreSitesCommonWSOptions & { search: string },
  ): Promise<{ course: CoreEnrolledCourseRecord; firstPage: AddonBlockTimelinePage }[]> {
    const courses = await CoreCoursesHelper.getUserCoursesWithOptions(this.site.id);
    const pages = await AddonBlockTimeline.getActionEventsByCourses(
      courses.map(({ id }) => id),
      options,
    );
    const graceDays = (name: string) => parseInt(this.site.getStoredConfig(name) ?? '', 10) || 0;
    const daysBefore = graceDays('coursegraceperiodbefore');
    const daysAfter = graceDays('coursegraceperiodafter');

    return courses
      .filter((course) => !course.hidden)
      .filter((course) => !CoreCoursesHelper.isFutureCourse(course, daysAfter, daysBefore))
      .map((course) => ({ course, firstPage: pages[course.id] }))
      .filter(({ firstPage }) => firstPage.events.length);
  }
}

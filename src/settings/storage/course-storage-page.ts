import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  inject,
  Injector,
  signal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourse } from '@/services/course/course';
import type { CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreCourses } from '@/services/course/courses';
import { courseDownload } from '@/services/downloads/buttons';
import { isAnythingComing } from '@/services/downloads/contents';
import { deleteAfterAsking } from '@/services/downloads/delete-after-asking';
import { type CourseSizes, measureCourse } from '@/services/downloads/sizes';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreBytesToSizePipe } from '@/ui/pipes/bytes-to-size';
import { AddonStorageManagerSectionComponent } from './section-storage';

interface CourseStorage {
  title: string;
  sections: CoreCourseSectionData[];
  sizes: CourseSizes;
}

/** Between two looks at the sizes while downloads run, in milliseconds. */
const PERIOD = 1000;

/** What each part of a course takes on this device, with ways to download it and to get the room back. */
@Component({
  selector: 'page-addon-storagemanager-course-storage',
  templateUrl: './course-storage-page.html',
  styleUrls: ['./storage-page.scss', './course-storage-page.scss'],
  imports: [
    AddonStorageManagerSectionComponent,
    CoreBytesToSizePipe,
    CoreFormatTextComponent,
    CorePageContentComponent,
    CorePageHeaderComponent,
    IonButton,
    IonContent,
    IonIcon,
    IonSpinner,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonStorageManagerCourseStoragePage {
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly content = pageContent({ read: (options) => this.read(options) });
  protected readonly download = courseDownload(() => this.courseId);
  /** What the site allows. */
  protected readonly switches = signal(readSwitches());
  /** The ids of the sections whose activities are shown. */
  protected readonly open = signal<ReadonlySet<number>>(new Set());
  /** Those that the course doesn't list are only here to be deleted. */
  protected readonly sections = computed(() => {
    const { sections = [], sizes } = this.content.value() ?? {};

    return sections.filter(
      (section) =>
        !CoreCourseHelper.isSectionStealth(section) ||
        !!sizes?.of(CoreCourse.getSectionsModules([section])).size,
    );
  });
  /** What comes right now can't be deleted with the rest. */
  protected readonly isComing = computed(() => {
    const { sections = [] } = this.content.value() ?? {};

    return isAnythingComing(this.content.siteId, this.courseId, sections);
  });
  /** In bytes, of those that belong to no activity. */
  protected readonly pictures = computed(() => {
    const { sections = [], sizes } = this.content.value() ?? {};

    return sizes ? sizes.total.size - sizes.of(CoreCourse.getSectionsModules(sections)).size : 0;
  });

  private readonly injector = inject(Injector);
  private target = CoreNavigator.getRouteNumberParam('sectionId');

  constructor() {
    const { siteId } = this.content;
    this.download.follow();
    inject(DestroyRef).onDestroy(() => this.download.stop());
    listen(CoreEvents.SITE_UPDATED, () => this.switches.set(readSwitches()), siteId);
    const measureSoon = CoreUtils.throttle(() => void this.measure(), PERIOD);
    listen(
      [CoreEvents.PACKAGE_STATUS_CHANGED, CoreEvents.COURSE_STATUS_CHANGED],
      () => measureSoon(),
      siteId,
    );
  }

  protected toggle(sectionId: number): void {
    this.open.update((former) => {
      const open = new Set(former);
      if (!open.delete(sectionId)) {
        open.add(sectionId);
      }

      return open;
    });
  }

  /** Also the pictures between the activities go. */
  protected async deleteForCourse({ title, sizes }: CourseStorage): Promise<void> {
    await deleteAfterAsking('addon.storagemanager.confirmdeletedatafrom', title, sizes.total, () =>
      CoreCourseHelper.deleteCourseFiles(this.courseId),
    );
  }

  private async read({ siteId, readingStrategy }: CorePageReadOptions): Promise<CourseStorage> {
    const { courseId } = this;
    const sections = await CoreCourse.getSections(courseId, { siteId, readingStrategy });
    const [title, sizes] = await Promise.all([
      this.readTitle(),
      measureCourse(courseId),
      CoreCourseHelper.addHandlerDataForModules(sections, courseId),
    ]);
    this.openTarget(sections);

    return { title, sections, sizes };
  }

  private async readTitle(): Promise<string> {
    if (this.courseId === CoreSites.getCurrentSiteHomeId()) {
      return Translate.instant('core.sitehome.sitehome');
    }
    const course = await CoreCourseHelper.getCourseInfo(this.courseId);

    return (
      course?.displayname ||
      course?.fullname ||
      (CoreNavigator.getRouteParam<string>('title') ?? '')
    );
  }

  private async measure(): Promise<void> {
    const sizes = await CoreUtils.ignoreErrors(measureCourse(this.courseId));
    if (sizes) {
      this.content.change((content) => ({ ...content, sizes }));
    }
  }

  /** Once: the section for which people come, else the first. */
  private openTarget(sections: CoreCourseSectionData[]): void {
    const first = sections.find(({ contents }) => contents.length);
    if (this.open().size || !first) {
      return;
    }
    const { target } = this;
    this.target = undefined;
    if (!target) {
      this.toggle(first.id);
      return;
    }
    const { parents } = CoreCourseHelper.findSection(sections, { id: target });
    [...parents.map(({ id }) => id), target].forEach((id) => this.toggle(id));
    const scroll = () =>
      document.getElementById(`addons-course-storage-${target}`)?.scrollIntoView();
    afterNextRender(() => setTimeout(scroll), { injector: this.injector });
  }
}

const readSwitches = () => ({
  canDownload: !CoreSites.getCurrentSite()?.isOfflineDisabled(),
  canDownloadCourse: !CoreCourses.isDownloadCourseDisabledInSite(),
});

import {
  ChangeDetectionStrategy,
  Component,
  Input,
  OnDestroy,
  OnInit,
  signal,
} from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseRecord } from '@/services/course/course.contract';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreCourseOffline } from '@/services/course/course-offline';
import { CoreCourseSync } from '@/services/course/course-sync';
import { CoreCourses } from '@/services/course/courses';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { type CoreModuleEntry, getModuleEntries } from '@/services/delegates/module-entry';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { moduleDownload } from '@/services/downloads/buttons';
import { CoreEvents, listen } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreGradesHelper, type CoreGradeRow } from '@/services/grades/grades-helper';
import { CoreSites } from '@/services/sites/sites';
import { endsSoon } from '@/services/sync/patience';
import { showSyncing } from '@/services/sync/show-sending';
import { CoreText } from '@/services/text/text';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreModIconComponent } from '@/ui/module-icon/module-icon';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CorePageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreCourseModuleGradesComponent } from './module-grades';

/** Which parts of the summary are shown; those that aren't named are. */
export interface CoreCourseModuleSummaryDisplayOptions {
  displayOpenInBrowser?: boolean;
  displayDescription?: boolean;
  displayRefresh?: boolean;
  displayPrefetch?: boolean;
  displaySize?: boolean;
  displayGrades?: boolean;
  /** What features have about the activity, such as a blog. */
  displayBlog?: boolean;
}

/** How the summary closes when the page behind it should read the activity again. */
export interface CoreCourseModuleSummaryResult {
  action: 'refresh';
}

/** What the summary shows beside what this device keeps. */
interface ShownSummary {
  modicon: string;
  course?: CoreCourseRecord;
  isTeacher: boolean;
  grades: CoreGradeRow[];
  /** Whether the person can look up what others have got for it. */
  seesAllGrades: boolean;
  /** Whether something that the person did in the activity waits to be sent. */
  hasOffline: boolean;
  /** What features have about the activity. */
  entries: CoreModuleEntry[];
}

/** All about an activity, in a panel beside it: its course, the person's grades, and what this device keeps of it. */
@Component({
  selector: 'core-course-module-summary',
  templateUrl: './module-summary.html',
  styleUrl: './module-summary.scss',
  imports: [
    CoreCourseModuleGradesComponent,
    CoreFormatTextComponent,
    CoreLinkDirective,
    CoreModIconComponent,
    CoreNoticeComponent,
    CorePageContentComponent,
    IonBadge,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonSpinner,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCourseModuleSummaryComponent implements OnInit, OnDestroy {
  // The kit sets these fields itself, so they can't be signals.
  @Input({ required: true }) moduleId!: number;
  @Input({ required: true }) module!: CoreCourseModuleData;
  @Input({ required: true }) courseId!: number;
  @Input() description?: string;
  /** What the files in the texts belong to. */
  @Input() component?: string;
  @Input() displayOptions: CoreCourseModuleSummaryDisplayOptions = {};

  protected readonly summary = new CorePageContent<ShownSummary>({ read: () => this.read() });
  protected readonly download = moduleDownload(() => this.module);
  /** What this device keeps; the size in bytes. */
  protected readonly stored = signal({ size: 0, downloadTimeReadable: '' });
  protected readonly removeFilesLoading = signal(false);
  private readonly site = CoreSites.getRequiredCurrentSite();
  /** What the site tells late, by its name. It isn't asked for that again. */
  private readonly late = new Map<string, Promise<unknown>>();

  constructor() {
    listen(
      CoreEvents.PACKAGE_STATUS_CHANGED,
      ({ componentId }) => Number(componentId) === this.moduleId && void this.loadDownload(),
      this.site.id,
    );
  }

  async ngOnInit(): Promise<void> {
    this.download.follow();
    await this.summary.load({ storedFirst: false });
  }

  ngOnDestroy(): void {
    this.download.stop();
  }

  protected get moduleNameTranslated(): string {
    return CoreCourse.translateModuleName(this.module.modname, this.module.modplural);
  }

  protected get prefetchDisabled(): boolean {
    const { loading, status } = this.download;

    return loading || status === DownloadStatus.DOWNLOADED || !CoreNetwork.isOnline();
  }

  protected get sizeReadable(): string {
    return CoreText.bytesToSize(this.stored().size);
  }

  protected shows(option: keyof CoreCourseModuleSummaryDisplayOptions): boolean {
    return this.displayOptions[option] !== false;
  }

  protected async openCourse(): Promise<void> {
    await UiModals.dismiss();
    await CoreDomUtils.leadOn(() => CoreCourseHelper.getAndOpenCourse(this.courseId));
  }

  protected async openEntry(entry: CoreModuleEntry): Promise<void> {
    const { moduleId: id, courseId } = this;
    await UiModals.dismiss();
    await entry.open({ id, courseId });
  }

  protected async openGrades(): Promise<void> {
    const { courseId, moduleId, site } = this;
    await UiModals.dismiss();
    await CoreDomUtils.leadOn(() =>
      CoreGradesHelper.goToGrades(courseId, undefined, moduleId, site.id),
    );
  }

  protected async removeFiles(): Promise<void> {
    const { module, courseId } = this;
    try {
      await CoreDomUtils.showDeleteConfirm('addon.storagemanager.confirmdeletedatafrom', {
        name: module.name,
      });
      this.removeFilesLoading.set(true);
      await CoreCourseHelper.removeModuleStoredData(module, courseId);
      await this.loadDownload();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    } finally {
      this.removeFilesLoading.set(false);
    }
  }

  protected async sync(): Promise<void> {
    const { module, courseId, site } = this;
    const handler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(module.modname);
    const syncing = Promise.all([
      CoreCourseSync.syncCourse(courseId, site.id),
      handler?.sync?.(module, courseId, site.id),
    ]);
    await showSyncing(syncing);
    // The page says what was refused, and why.
    await this.refresh();
  }

  /** The page behind reads the activity again. */
  protected async refresh(): Promise<void> {
    await UiModals.dismiss({ action: 'refresh' } satisfies CoreCourseModuleSummaryResult);
  }

  protected async close(): Promise<void> {
    await UiModals.dismiss();
  }

  private async read(): Promise<ShownSummary> {
    const { module, courseId } = this;
    const [modicon, course, options, grades, entries, hasOffline] = await Promise.all([
      CoreCourseModuleDelegate.getModuleIconSrc(module.modname, module.modicon, module),
      this.readSoon('course', () => CoreCourseHelper.getCourseInfo(courseId)),
      this.readSoon('options', () => CoreCourses.getUserAdministrationOptions([courseId])),
      this.shows('displayGrades')
        ? this.readSoon('grades', () => CoreGradesHelper.getModuleGradeRows(module.id))
        : undefined,
      this.shows('displayBlog') ? getModuleEntries() : [],
      this.hasUnsentWork(),
      CoreUtils.ignoreErrors(this.loadDownload()),
    ]);
    const gradesOthers = options?.[courseId]?.['gradeothers'] && this.shows('displayGrades');

    return {
      modicon,
      course,
      isTeacher: !!options?.[courseId]?.['update'],
      grades: grades ?? [],
      seesAllGrades: !!gradesOthers && (await this.isGraded()),
      hasOffline,
      entries,
    };
  }

  /** What only the site tells. Should it take long, it shows when it comes: the rest is there already. */
  private async readSoon<Answer>(
    name: string,
    read: () => Promise<Answer>,
  ): Promise<Answer | undefined> {
    const reading = (this.late.get(name) as Promise<Answer> | undefined) ?? read();
    if (await endsSoon(reading)) {
      return CoreUtils.ignoreErrors(reading);
    }
    if (!this.late.has(name)) {
      this.late.set(name, reading);
      void CoreUtils.ignoreErrors(reading.then(() => this.summary.reread()));
    }

    return undefined;
  }

  private async hasUnsentWork(): Promise<boolean> {
    const { module, site } = this;
    const handler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(module.modname);
    const [hasWork, marks] = await Promise.all([
      CoreUtils.ignoreErrors(Promise.resolve(handler?.hasUnsentWork?.(module, site.id)), false),
      CoreUtils.ignoreErrors(CoreCourseOffline.getManualCompletions(this.courseId, site.id), []),
    ]);

    return !!hasWork || marks.some(({ data }) => data.cmid === module.id);
  }

  private async isGraded(): Promise<boolean> {
    const info = await CoreUtils.ignoreErrors(CoreCourse.getModuleBasicGradeInfo(this.moduleId));

    return !!(info?.grade || info?.scale);
  }

  private async loadDownload(): Promise<void> {
    const { module, courseId } = this;
    const [size, time] = await Promise.all([
      CoreCourseModulePrefetchDelegate.getModuleStoredSize(module, courseId),
      CoreCourseModulePrefetchDelegate.getDownloadTime(module),
    ]);
    const downloadTimeReadable = time ? CoreTimeUtils.userDate(time * 1000) : '';
    this.stored.set({ size, downloadTimeReadable });
  }
}

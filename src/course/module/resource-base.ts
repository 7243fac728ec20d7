import { Directive, inject, InjectionToken, input, OnDestroy, output, signal } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import type { CoreActivityProvider } from '@/services/course/activity-provider';
import type { CoreActivitySync } from '@/services/course/activity-sync';
import { CoreCourse } from '@/services/course/course';
import type {
  CoreCourseModuleCompletionData,
  CoreCourseModuleData,
} from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreEvents } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils } from '@/services/util/utils';
import { CoreCoursePageLoad } from '@/ui/page-content/page-load';
import { openModuleSummary } from './open-summary';

/** The page of a course's contents, for what may be shown inside it. */
export const COURSE_CONTENTS_PAGE = new InjectionToken<object>('course contents page');

/**
 * The base of the main components of resources: what people read, watch or download. It loads, shows errors, refreshes,
 * and tells the site what people look at. A subclass names the service of its type, says how its content is read and, in
 * its template, how it looks inside `core-course-activity`.
 */
@Directive()
export abstract class CoreCourseResourceComponentBase<Content = unknown>
  extends CoreCoursePageLoad<Content>
  implements OnDestroy
{
  readonly module = input.required<CoreCourseModuleData>();
  readonly courseId = input.required<number>();

  /** The activity's record, whose name becomes the title of the page. */
  readonly dataRetrieved = output<{ name?: string }>();

  /** The activity's service, whose stored answers expire with a refresh. */
  abstract readonly provider: Pick<CoreActivityProvider, 'component'> &
    Partial<CoreActivityProvider>;

  /** What sends the work that people do here; nothing where they only read. */
  readonly syncService?: CoreActivitySync;

  /** There when the component shows inside the contents of a course that has only this activity. */
  readonly courseContentsPage = inject(COURSE_CONTENTS_PAGE, { optional: true });

  /** Whether the module is on this device; known after `setStatusListener`. */
  currentStatus?: DownloadStatus;
  /** When it was downloaded; empty when it wasn't. */
  downloadTimeReadable = '';

  /** Whether to look at once if the view was what completes the module. */
  protected checkCompletionAfterLog = true;

  private readonly waits = signal(false);
  private isLogged = false;
  private statusObserver?: { off(): void };

  /** Whether something of the person's waits on this device. Activities that can be used offline set it when they load. */
  get hasOffline(): boolean {
    return this.waits();
  }
  set hasOffline(hasOffline: boolean) {
    this.waits.set(hasOffline);
  }

  /** The owner of the module's files and stored answers. */
  get component(): string {
    return this.provider.component;
  }

  /** As in "page". */
  get pluginName(): string {
    return this.module().modname;
  }

  get componentId(): number {
    return this.module().id;
  }

  get description(): string | undefined {
    return this.module().description;
  }

  get showLoading(): boolean {
    return !this.loaded;
  }

  /** Whether it shows one part on a screen of its own. What there is to know of the activity then stands on that one's. */
  get isPart(): boolean {
    return false;
  }

  /** Whether the site has a newer version of the person's work, and the activity asks which one to keep. */
  get hasNewerWork(): boolean {
    return false;
  }

  ngOnDestroy(): void {
    this.statusObserver?.off();
  }

  /** Reads everything anew. */
  async doRefresh(refresher?: HTMLIonRefresherElement, done?: () => void): Promise<void> {
    await this.refresh(refresher);
    done?.();
  }

  /** Opens all that is known of the module in a panel. */
  async openModuleSummary(): Promise<void> {
    const { description, component } = this;
    const isChanged = await openModuleSummary({
      module: this.module(),
      courseId: this.courseId(),
      description,
      component,
    });
    if (isChanged) {
      await this.startAnew();
    }
  }

  /** Somebody has marked the module as done, or what they did has completed it. */
  onCompletionChange(completion?: CoreCourseModuleCompletionData): void {
    this.module().completiondata = completion ?? this.module().completiondata;
    void CoreCourse.invalidateModule(this.componentId);
  }

  /** Whether people can fill something in. */
  takesInput(): boolean {
    return false;
  }

  /** Whether the page may be left, as `canDeactivate` asks it. */
  async canLeave(): Promise<boolean> {
    return true;
  }

  // What the page tells of its coming and going. Subclasses that care replace them.
  ionViewWillEnter(): void {}
  ionViewDidEnter(): void {}
  ionViewWillLeave(): void {}
  ionViewDidLeave(): void {}

  /** Tells the site that the person looks at the module. Called once, after the first load. */
  protected async logActivity(): Promise<void> {}

  protected override async invalidateContent(): Promise<void> {
    const courseId = this.courseId();
    await Promise.all([
      this.provider.invalidateContent?.(this.componentId, courseId) ??
        CoreCourse.invalidateModule(this.componentId),
      // What is on this device may be older than what people see now.
      CoreCourseModulePrefetchDelegate.invalidateCourseUpdates(courseId),
    ]);
  }

  protected override async afterLoad(): Promise<void> {
    await this.updateModule();
    if (this.isLogged) {
      return;
    }
    this.isLogged = true;
    const { id, section } = this.module();
    await CoreCourse.storeModuleViewed(this.courseId(), id, { sectionId: section });
    await CoreUtils.ignoreErrors(this.logActivity());
    if (this.checkCompletionAfterLog) {
      this.checkCompletion();
    }
  }

  protected override async catchUp(): Promise<void> {
    await super.catchUp();
    await this.updateModule();
  }

  /** Looks whether what the person did has completed the module. */
  protected checkCompletion(): void {
    void CoreCourse.checkModuleCompletion(this.courseId(), this.module().completiondata);
  }

  /** Tells the analytics that the person looks at the module; `ws` stands for what the site calls that. */
  protected analyticsLogEvent(ws: string, data: Record<string, string | number> = {}): void {
    const { id, instance, name } = this.module();
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws,
      name,
      data: { id: instance, category: this.pluginName, ...data },
      url: `/mod/${this.pluginName}/view.php?id=${id}`,
    });
  }

  // Downloads.

  /** Keeps `currentStatus` and `downloadTimeReadable` up to date. */
  protected async setStatusListener(): Promise<void> {
    this.statusObserver ??= CoreEvents.on(
      CoreEvents.PACKAGE_STATUS_CHANGED,
      ({ component, componentId }) => {
        if (component === this.component && Number(componentId) === this.componentId) {
          void this.readDownload();
        }
      },
      CoreSites.getCurrentSiteId(),
    );
    await this.readDownload();
  }

  /** Downloads the module if it isn't here or has changed. What is here serves when that fails. */
  protected async downloadResourceIfNeeded(
    refresh = false,
  ): Promise<{ failed: boolean; error?: unknown }> {
    const module = this.module();
    const status = await CoreCourseModulePrefetchDelegate.getModuleStatus(module, this.courseId());
    const handler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(module.modname);
    if (!status || !handler || !CoreNetwork.isOnline()) {
      return { failed: false };
    }
    if (status === DownloadStatus.DOWNLOADED && !refresh) {
      return { failed: false };
    }
    try {
      await handler.download(module, this.courseId());
      return { failed: false };
    } catch (error) {
      return { failed: true, error };
    }
  }

  /** What to say when only a part of a download is there. */
  protected getErrorDownloadingSomeFilesMessage(error?: unknown): string {
    const reason = CoreErrorHelper.getErrorMessageFromError(error) ?? '';

    return `${Translate.instant('core.errordownloadingsomefiles')} ${reason}`.trim();
  }

  private async readDownload(): Promise<void> {
    const module = this.module();
    const [status, time] = await Promise.all([
      CoreCourseModulePrefetchDelegate.getModuleStatus(module, this.courseId()),
      CoreCourseModulePrefetchDelegate.getDownloadTime(module),
    ]);
    this.currentStatus = status;
    this.downloadTimeReadable = time ? CoreTimeUtils.userDate(time * 1000) : '';
  }

  /** The record came from the page before, or from before a reload. */
  private async updateModule(): Promise<void> {
    const module = this.module();
    const completion = module.completiondata;
    const { state } = completion ?? {};
    const current = await CoreUtils.ignoreErrors(CoreCourse.getModule(module.id, this.courseId()));
    if (current) {
      await CoreCourseHelper.loadModuleOfflineCompletion(this.courseId(), current);
      // Somebody may have marked it meanwhile.
      const isMarked = completion !== module.completiondata || state !== completion?.state;
      Object.assign(module, current, isMarked && { completiondata: module.completiondata });
      this.dataRetrieved.emit(module);
    }
  }
}

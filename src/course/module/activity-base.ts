import { Directive, DoCheck, ElementRef, inject, OnDestroy } from '@angular/core';
import type { Subscription } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { inUiZone } from '@/platform/ui-zone';
import { ACTIVITY_WORK_CHANGED, type CoreActivityWork } from '@/services/course/activity-sync';
import { CoreCourse } from '@/services/course/course';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreEvents } from '@/services/events/events';
import type { SiteFunctionName, SiteParams } from '@/services/sites/protocol.contract';
import { CoreSites } from '@/services/sites/sites';
import type { CoreOfflineWork, CoreSendResult } from '@/services/sync/offline-send';
import type { CoreSyncResult } from '@/services/sync/sync-base';
import { CoreForms } from '@/services/util/forms';
import { CoreInputState } from '@/services/util/input-state';
import { CoreUtils } from '@/services/util/utils';
import { CoreCourseResourceComponentBase } from './resource-base';

/**
 * The base of the main components of activities: what people take part in, also without a connection. A subclass names
 * what sends its work in `syncService`, and saves with `saveWork`. Where people fill something in, `getInput` gives it, and
 * `fetchContent` fills the form with `this.input.fillWith(saved)`.
 */
@Directive({ host: { 'data-own-input': '' } })
export abstract class CoreCourseActivityComponentBase
  extends CoreCourseResourceComponentBase
  implements DoCheck, OnDestroy
{
  isOnline = CoreNetwork.isOnline();

  readonly siteId = CoreSites.getCurrentSiteId();

  /** What somebody has changed here and not saved yet. */
  protected readonly input = new CoreInputState(() => this.getInput());

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private isSaving = false;
  private readonly network: Subscription = CoreNetwork.onChange()
    .pipe(inUiZone)
    .subscribe(() => {
      this.isOnline = CoreNetwork.isOnline();
      if (this.isOnline && this.errorMessage !== undefined) {
        void this.tryAgain();
      }
    });
  private readonly workChanges = CoreEvents.on(
    ACTIVITY_WORK_CHANGED,
    ({ modName, instance, warnings }) => {
      const { modname, instance: ownId } = this.module();
      if (modName === modname && instance === ownId && !this.isSaving) {
        this.tell(warnings);
        void this.loadAgain();
      }
    },
    this.siteId,
  );

  /** What people call this type of activity. */
  get moduleName(): string {
    return CoreCourse.translateModuleName(this.module().modname, this.module().modplural);
  }

  ngDoCheck(): void {
    this.input.follow();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.network.unsubscribe();
    this.workChanges.off();
    this.input.end();
  }

  override takesInput(): boolean {
    return this.getInput() !== undefined;
  }

  /** Asks before something is lost that somebody has filled in. */
  override async canLeave(): Promise<boolean> {
    await this.input.canLeave();
    CoreForms.triggerFormCancelledEvent(this.element, this.siteId);

    return true;
  }

  /** What is in the form now, as plain data; nothing while people can't fill anything in. */
  protected getInput(): unknown {
    return undefined;
  }

  /**
   * Sends what somebody did here, or stores it, and shows what came of it. Answers nothing, and changes nothing, when the
   * site refuses it.
   */
  protected async saveWork<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    toSave: Omit<CoreActivityWork<Data>, 'instance' | 'siteId'>,
  ): Promise<CoreSendResult<Answer> | undefined> {
    const { siteId, element } = this;
    const { instance } = this.module();
    this.isSaving = true;
    try {
      const result = await this.syncService!.save(work, { ...toSave, instance, siteId });
      if (result) {
        this.input.noteSaved();
        CoreForms.triggerFormSubmittedEvent(element, result.state === 'sent', siteId);
        await this.loadAgain();
      }
      return result;
    } finally {
      this.isSaving = false;
    }
  }

  /** The site's function that notes a view is named after the type of activity, and so is its parameter. */
  protected override async logActivity(): Promise<void> {
    const { pluginName, siteId } = this;
    const wsFunction = `mod_${pluginName}_view_${pluginName}` as SiteFunctionName;
    const params = { [`${pluginName}id`]: this.module().instance } as SiteParams<SiteFunctionName>;
    this.analyticsLogEvent(wsFunction);
    await CoreCourseLogHelper.log(wsFunction, params, { courseId: this.courseId(), siteId });
  }

  protected override async invalidateContent(): Promise<void> {
    await (this.syncService?.provider.invalidateContent(this.componentId, this.courseId()) ??
      super.invalidateContent());
  }

  /** Sends what waits on this device for this activity. */
  protected async sync(): Promise<CoreSyncResult> {
    return (
      (await this.syncService?.syncActivity(this.module().instance, this.siteId, true)) ?? {
        updated: false,
        warnings: [],
      }
    );
  }

  /** What waits goes first, so that the refresh shows it. */
  protected override async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(this.sync());
    await super.refresh(refresher);
  }

  private tell(warnings: string[]): void {
    if (warnings.length) {
      void CoreToasts.show({ message: warnings.join(' ') });
    }
  }
}

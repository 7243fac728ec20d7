import { Directive, effect, ElementRef, inject, OnDestroy } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import type { CoreActivityProvider } from '@/services/course/activity-provider';
import {
  ACTIVITY_WORK_CHANGED,
  type CoreActivitySync,
  type CoreActivityWork,
} from '@/services/course/activity-sync';
import { CoreCourse } from '@/services/course/course';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import { listen } from '@/services/events/events';
import type { SiteFunctionName, SiteParams } from '@/services/sites/protocol.contract';
import { CoreSites } from '@/services/sites/sites';
import {
  CoreOfflineSend,
  type CoreOfflineWork,
  type CoreSendResult,
} from '@/services/sync/offline-send';
import type { CoreSyncResult } from '@/services/sync/sync-base';
import { CoreForms } from '@/services/util/forms';
import { CoreInputState } from '@/services/util/input-state';
import { CoreUtils } from '@/services/util/utils';
import { InputDraft } from './input-draft';
import { CoreCourseResourceComponentBase } from './resource-base';

/**
 * The base of the main components of activities: what people take part in, also without a connection. A subclass names
 * what sends its work in `syncService`, and saves with `saveWork`. Where people fill something in, `getInput` gives it, and
 * `fetchContent` fills the form with `await this.fillWith(saved)`.
 */
@Directive({ host: { 'data-own-input': '' } })
export abstract class CoreCourseActivityComponentBase<Content = unknown>
  extends CoreCourseResourceComponentBase<Content>
  implements OnDestroy
{
  abstract override readonly syncService: CoreActivitySync;

  readonly siteId = CoreSites.getCurrentSiteId();

  /** What somebody has changed here and not saved yet. It outlives the page, in a draft. */
  private readonly input = new CoreInputState(() => this.getInput());
  private readonly draft = new InputDraft(() => ({
    siteId: this.siteId,
    id: `${this.component} ${this.module().instance}`,
  }));

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private isSaving = false;
  private isOpened = false;

  constructor() {
    super();
    listen(
      ACTIVITY_WORK_CHANGED,
      ({ modName, instance }) => {
        const { modname, instance: ownId } = this.module();
        if (modName === modname && instance === ownId && !this.isSaving) {
          void this.loadAgain();
        }
      },
      this.siteId,
    );
    effect(() => this.keepInput());
  }

  get provider(): CoreActivityProvider {
    return this.syncService.provider;
  }

  get isOnline(): boolean {
    return CoreNetwork.online();
  }

  /** What people call this type of activity. */
  get moduleName(): string {
    return CoreCourse.translateModuleName(this.module().modname, this.module().modplural);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.input.end();
  }

  override takesInput(): boolean {
    return this.getInput() !== undefined;
  }

  /** Asks before something is lost that somebody has filled in. */
  override async canLeave(): Promise<boolean> {
    if (this.isSaving) {
      // It is on its way, and comes back as a draft should the site refuse it.
      return true;
    }
    await this.input.canLeave();
    this.draft.end();
    CoreForms.triggerFormCancelledEvent(this.element, this.siteId);

    return true;
  }

  /** What is in the form now, as plain data in signals; nothing while people can't fill anything in. */
  protected getInput(): unknown {
    return undefined;
  }

  /** What to fill the form with: what is saved, or what somebody has made of it meanwhile. */
  protected async fillWith<Input>(saved: Input): Promise<Input> {
    const begun = await this.draft.read(saved);
    const input = this.input.fillWith(saved) as Input;

    return begun ?? input;
  }

  /**
   * What the person has saved here under the activity's own id, and the site doesn't have yet. What the site has refused
   * doesn't wait any more: it can be changed, and saved again.
   */
  protected async getUnsent<Data>(work: CoreOfflineWork<Data>): Promise<Data | undefined> {
    const id = String(this.module().instance);
    const unsent = await CoreOfflineSend.getEntry(work, this.siteId, id);
    this.hasOffline = !!unsent && unsent.problem === null;

    return unsent?.data;
  }

  /**
   * Sends what somebody did here, or stores it, and shows what came of it. Answers nothing, and changes nothing, when the
   * site refuses it. Without an `id`, it is the person's one piece of work in the activity.
   */
  protected async saveWork<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    toSave: Omit<CoreActivityWork<Data>, 'id' | 'instance' | 'siteId'> & { id?: string },
  ): Promise<CoreSendResult<Answer> | undefined> {
    const { siteId, element } = this;
    const { instance } = this.module();
    this.isSaving = true;
    try {
      const result = await this.syncService.save(work, {
        id: String(instance),
        ...toSave,
        instance,
        siteId,
      });
      if (result) {
        this.input.noteSaved();
        this.keepInput();
        CoreForms.triggerFormSubmittedEvent(element, result.state === 'sent', siteId);
        // The site may answer while the page reads.
        this.isSaving = false;
        await this.loadAgain();
      }
      return result;
    } finally {
      this.isSaving = false;
    }
  }

  private keepInput(): void {
    const input = this.getInput();
    this.input.follow();
    this.draft.follow(this.input.isChanged ? input : undefined);
  }

  /** The site's function that notes a view is named after the type of activity, and so is its parameter. */
  protected override async logActivity(): Promise<void> {
    const { pluginName, siteId } = this;
    const wsFunction = `mod_${pluginName}_view_${pluginName}` as SiteFunctionName;
    const params = { [`${pluginName}id`]: this.module().instance } as SiteParams<SiteFunctionName>;
    this.analyticsLogEvent(wsFunction);
    await CoreCourseLogHelper.log(wsFunction, params, { courseId: this.courseId(), siteId });
  }

  /** What was interrupted goes on as soon as somebody opens the activity. */
  protected override async afterLoad(): Promise<void> {
    if (!this.isOpened) {
      this.isOpened = true;
      void this.syncService.syncUnsent(this.module().instance, this.siteId);
    }
    await super.afterLoad();
  }

  /** Sends what waits on this device for this activity. */
  protected sync(): Promise<CoreSyncResult> {
    return this.syncService.syncActivity(this.module().instance, this.siteId, true);
  }

  /** What waits goes first, so that the refresh shows it. */
  protected override async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(this.sync());
    await super.refresh(refresher);
  }
}

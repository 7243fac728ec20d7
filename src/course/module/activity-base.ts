import { Directive } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import type { CoreActivityProvider } from '@/services/course/activity-provider';
import { ACTIVITY_WORK_CHANGED, type CoreActivitySync } from '@/services/course/activity-sync';
import { CoreCourse } from '@/services/course/course';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import { listen } from '@/services/events/events';
import type { SiteFunctionName, SiteParams } from '@/services/sites/protocol.contract';
import { CoreSites } from '@/services/sites/sites';
import { endsSoon } from '@/services/sync/patience';
import type { CoreSyncResult } from '@/services/sync/sync-base';
import { CoreCourseResourceComponentBase } from './resource-base';

/**
 * The base of the main components of activities: what people take part in, also without a connection. It shows what is
 * stored, then what the site has, and reads again when people come back. A subclass names what sends its work in
 * `syncService`.
 */
@Directive({ host: { 'data-own-input': '' } })
export abstract class CoreCourseActivityComponentBase<
  Content = unknown,
> extends CoreCourseResourceComponentBase<Content> {
  abstract override readonly syncService: CoreActivitySync;

  readonly siteId = CoreSites.getCurrentSiteId();

  protected override readonly isLive = true;

  private isOpened = false;

  constructor() {
    super();
    listen(
      ACTIVITY_WORK_CHANGED,
      ({ modName, instance }) => {
        const { modname, instance: ownId } = this.module();
        if (modName === modname && instance === ownId) {
          void this.loadAgain();
        }
      },
      this.siteId,
    );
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

  /** The person may have completed the activity elsewhere. */
  protected override async comeBack(): Promise<void> {
    await super.comeBack();
    this.checkCompletion();
  }

  /** Sends what waits on this device for this activity. */
  protected sync(): Promise<CoreSyncResult> {
    return this.syncService.syncActivity(this.module().instance, this.siteId, true);
  }

  /** What waits goes first, so that the refresh shows it; but nobody waits long for that. */
  protected override async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await endsSoon(this.sync());
    await super.refresh(refresher);
  }
}

import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseActivityComponentBase } from '@/course/module/activity-base';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreH5P, type CoreH5PDisplayOptions } from '@/services/h5p/h5p';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { strategyToGoOn } from '@/services/sync/patience';
import { CoreUrl } from '@/services/text/url';
import { CoreH5PIframeComponent, type CoreH5PKeeping } from '@/ui/h5p-player/h5p-iframe';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { AddonModH5PActivity, type AddonModH5PActivityRecord } from './h5pactivity-service';
import { AddonModH5PActivitySync } from './h5pactivity-sync';
import { getUnsentResults, type PlayedActivity } from './played-results';
import { openPage } from './report/open-page';

/** For how long people may leave without a question once they are through. In milliseconds. */
const FREE_TO_LEAVE = 10_000;

/** An interactive content, and the way to what people have achieved in it. */
@Component({
  selector: 'addon-mod-h5pactivity-index',
  templateUrl: './h5pactivity-index.html',
  imports: [
    CoreCourseActivityComponent,
    CoreH5PIframeComponent,
    CoreNoticeComponent,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModH5PActivityIndexComponent extends CoreCourseActivityComponentBase<AddonModH5PActivityRecord> {
  readonly syncService = AddonModH5PActivitySync;

  activity?: AddonModH5PActivityRecord;
  displayOptions?: CoreH5PDisplayOptions;
  /** Keeps what this person does, unless that doesn't count. */
  keeping?: CoreH5PKeeping;
  /** Whether somebody has begun to do something that counts. */
  playing = false;
  /** Whether a page opens on top of the content, which goes on. */
  isOpeningPage = false;

  private freeToLeaveUntil = 0;

  /** Whether the site remembers where this person has stopped. */
  get saveStateEnabled(): boolean {
    return !!this.activity?.savestate;
  }

  /** Asks before something is lost that nobody keeps. */
  override async canLeave(): Promise<boolean> {
    if (this.isOpeningPage) {
      return true;
    }
    if (this.playing && !this.saveStateEnabled && Date.now() > this.freeToLeaveUntil) {
      await CoreDomUtils.showLeaveConfirm('core.confirmleaveunknownchanges');
    }

    return super.canLeave();
  }

  override takesInput(): boolean {
    return this.playing;
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    if (this.playing) {
      void AddonModH5PActivitySync.finish(this.activity!.id, this.siteId);
    }
  }

  /** Somebody has done something in the content, or is through. */
  protected follow({ isDone }: { isDone: boolean }): void {
    this.playing = !!this.keeping;
    this.freeToLeaveUntil = isDone ? Date.now() + FREE_TO_LEAVE : 0;
    if (isDone && this.playing) {
      void AddonModH5PActivitySync.finish(this.activity!.id, this.siteId);
    }
  }

  protected async openPage(path: string): Promise<void> {
    this.isOpeningPage = true;
    try {
      await openPage(this.courseId(), this.componentId, path);
    } finally {
      // Whoever has chosen something else meanwhile leaves the content after all.
      this.isOpeningPage = false;
    }
  }

  protected fetchContent(
    _refresh: boolean,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<AddonModH5PActivityRecord> {
    const options = { siteId: this.siteId, readingStrategy };

    return AddonModH5PActivity.getH5PActivity(this.courseId(), this.componentId, options);
  }

  protected override async prepare(activity: AddonModH5PActivityRecord): Promise<void> {
    const { componentId: cmId } = this;
    const courseId = this.courseId();
    const { id, embedurl, enabletracking, savestate } = activity;
    this.displayOptions ??= CoreH5P.h5pPlayer.getDisplayOptionsFromUrlParams(
      CoreUrl.extractUrlParams(embedurl),
    );
    if (enabletracking) {
      this.keeping ??= this.keep({ id, cmId, courseId, savesState: savestate });
    }
    // A newer package would begin anew, and what somebody is doing in it would be gone.
    const { packageurl } = (this.playing && this.activity) || activity;
    this.activity = { ...activity, packageurl };
    this.dataRetrieved.emit(activity);
  }

  private keep(target: PlayedActivity): CoreH5PKeeping {
    const { siteId } = this;

    return {
      owner: { kind: 'mod_h5pactivity', target },
      readEarlier: async () => {
        if (!target.savesState) {
          return undefined;
        }
        // Another device may have been there, so the site is asked. What waits here is newer.
        const ask = (readingStrategy: CoreSitesReadingStrategy) =>
          AddonModH5PActivity.getH5PActivity(target.courseId, target.cmId, {
            siteId,
            readingStrategy,
          });
        const unsent = await getUnsentResults(siteId, target.id);
        const activity = await ask(await strategyToGoOn(ask));
        const { attemptkey: attempt, value: state } = unsent?.data.state ?? activity.state ?? {};

        return attempt && state ? { attempt, state } : undefined;
      },
    };
  }
}

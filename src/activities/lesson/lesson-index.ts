import { ChangeDetectionStrategy, Component, effect, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { askKey } from '@/course/enrolment/ask-key';
import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseActivityComponentBase } from '@/course/module/activity-base';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreDurationPipe } from '@/ui/pipes/duration';
import { CoreTabComponent } from '@/ui/tabs/tab';
import { CoreTabsComponent } from '@/ui/tabs/tabs';
import type { AddonModLessonLessonData, AddonModLessonPreventReason } from './lesson.contract';
import { ADDON_MOD_LESSON_PAGE_NAME, AddonModLesson } from './lesson-service';
import { AddonModLessonSync } from './lesson-sync';
import { AddonModLessonReportComponent } from './report/lesson-report';
import { readRetake } from './retake-state';

interface ShownLesson {
  lesson: AddonModLessonLessonData;
  /** Whether there is a retake that isn't finished. */
  leftDuringTimed: boolean;
  /** Whether one waits to be sent that is. */
  finishedOffline: boolean;
  /** One that was finished by the synchronisation, so that nobody has seen what came of it. */
  retakeToReview?: number;
}

/** A lesson: what there is to know before, the way into it, and for teachers what everybody has done. */
@Component({
  selector: 'addon-mod-lesson-index',
  templateUrl: './lesson-index.html',
  styleUrl: './lesson-index.scss',
  imports: [
    AddonModLessonReportComponent,
    CoreCourseActivityComponent,
    CoreDurationPipe,
    CoreNoticeComponent,
    CoreTabComponent,
    CoreTabsComponent,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModLessonIndexComponent extends CoreCourseActivityComponentBase<ShownLesson> {
  readonly syncService = AddonModLessonSync;

  /** What a link to the report asks for. */
  protected readonly group = CoreNavigator.getRouteNumberParam('group');
  private readonly action = CoreNavigator.getRouteParam('action');
  private readonly tabs = viewChild(CoreTabsComponent);
  private readonly report = viewChild(AddonModLessonReportComponent);
  private readonly opening = effect(() => {
    const tabs = this.tabs();
    if (tabs && this.action === 'report') {
      tabs.selectTab('reports');
      this.opening.destroy();
    }
  });

  /** Why the person can't play now. */
  get preventReasons(): AddonModLessonPreventReason[] {
    return this.content()?.lesson.access.preventaccessreasons ?? [];
  }

  get isLocked(): boolean {
    return this.preventReasons.some(({ reason }) => reason === 'password');
  }

  /** Opens the player where the person was, or with false on the first page. */
  async start(continueLast: boolean): Promise<void> {
    const { attemptscount } = this.content()!.lesson.access;
    // A record, since a retake begins by a tap and never by an address.
    await this.open({ fromStart: !continueLast, chosen: { number: attemptscount } });
  }

  async review(): Promise<void> {
    await this.open({ retake: this.content()!.retakeToReview });
  }

  async askPassword(): Promise<void> {
    const question = {
      title: 'addon.mod_lesson.enterpassword',
      placeholder: 'core.login.password',
      submit: 'addon.mod_lesson.continue',
    };
    const isOpen = await askKey(question, async (password) => {
      await AddonModLesson.getLessonWithPassword(this.componentId, password, this.siteId);
    });
    if (isOpen) {
      await this.loadAgain();
    }
  }

  protected async fetchContent(
    _refresh: boolean,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<ShownLesson> {
    const { siteId } = this;
    const lesson = await AddonModLesson.getLesson(this.componentId, { siteId, readingStrategy });
    const { steps, starttime, end } = await readRetake(lesson, siteId);
    const finished = await AddonModLessonSync.getRetakeFinishedInSync(lesson.id, siteId);
    const { canmanage, attemptscount } = lesson.access;
    const isLast = finished !== null && finished === attemptscount - 1;

    return {
      lesson,
      leftDuringTimed: steps.length > 0 || (lesson.timelimit > 0 && starttime !== undefined),
      finishedOffline: !!end,
      retakeToReview: isLast && lesson.canreview && !canmanage ? finished : undefined,
    };
  }

  protected override async prepare({ finishedOffline }: ShownLesson): Promise<void> {
    this.hasOffline = finishedOffline;
  }

  protected override async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await super.refresh(refresher);
    await this.report()?.report.reread();
  }

  private async open(params: Record<string, unknown>): Promise<void> {
    const path = `${ADDON_MOD_LESSON_PAGE_NAME}/${this.courseId()}/${this.componentId}/player`;
    await CoreNavigator.navigateToSitePath(path, { params, siteId: this.siteId });
  }
}

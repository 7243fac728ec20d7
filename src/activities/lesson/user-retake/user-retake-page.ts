import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreCollapsibleItemDirective } from '@/ui/collapsible-item/collapsible-item';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CoreShownChoice } from '@/ui/page-content/shown-choice';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreDurationPipe } from '@/ui/pipes/duration';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreProgressBarComponent } from '@/ui/progress-bar/progress-bar';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserLinkDirective } from '@/ui/user/user-link';
import type { AddonModLessonAnswerPage } from '../lesson.contract';
import { AddonModLessonHelper } from '../lesson-helper';
import { AddonModLesson } from '../lesson-service';

interface ChosenRetake {
  /** Retakes count from 0. Absent for the last one, whichever that is by then. */
  number?: number;
}

/** What somebody has done in a lesson, page by page, for their teachers. */
@Component({
  selector: 'page-addon-mod-lesson-user-retake',
  templateUrl: './user-retake-page.html',
  styleUrl: './user-retake-page.scss',
  imports: [
    CoreCollapsibleItemDirective,
    CoreDurationPipe,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreProgressBarComponent,
    CoreRefreshComponent,
    CoreUserAvatarComponent,
    CoreUserLinkDirective,
    IonBadge,
    IonButton,
    IonCheckbox,
    IonContent,
    IonItem,
    IonLabel,
    IonSelect,
    IonSelectOption,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModLessonUserRetakePage {
  protected readonly component = AddonModLesson.component;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  /** 0 in a link stands for whoever follows it. */
  private readonly userId =
    CoreNavigator.getRouteNumberParam('userId') || CoreSites.getCurrentSiteUserId();

  protected readonly retake: CoreShownChoice<ChosenRetake> = new CoreShownChoice(
    () => this.content.value()?.chosen,
    () => this.fromLink,
  );
  private readonly fromLink: ChosenRetake = { number: CoreNavigator.getRouteNumberParam('retake') };

  readonly content = pageContent({
    read: (options) => this.read(this.retake.value(), options),
    expire: (siteId) => AddonModLesson.invalidateContent(this.cmId, this.courseId, siteId),
    seen: async ({ lesson, number }) => this.logView(lesson, number),
    failureText: 'addon.mod_lesson.errorgetattempt',
  });

  /** The number of the one that shows, or is on its way: some are chosen without a number. */
  readonly chosenNumber = computed(() => {
    const { chosen, number } = this.content.value() ?? {};
    const wanted = this.retake.value();

    return wanted === chosen ? number : (wanted.number ?? number);
  });

  async changeRetake(number: number): Promise<void> {
    await this.retake.choose({ number }, async () => {
      if (await this.content.load()) {
        this.logView(this.content.value()!.lesson, number);
      }
    });
  }

  private async read(chosen: ChosenRetake, options: CorePageReadOptions) {
    const lesson = await AddonModLesson.getLesson(this.cmId, options);
    const { students } = await AddonModLesson.getRetakesOverview(lesson, 0, options);
    const student = students.find(({ id }) => id === this.userId);
    const last = student?.attempts.at(-1);
    if (!student || !last) {
      const reason = student ? 'cannotfindattempt' : 'cannotfinduser';
      throw new CoreError(Translate.instant(`addon.mod_lesson.${reason}`));
    }
    const { try: number } = student.attempts.find((it) => it.try === chosen.number) ?? last;
    const retake = await AddonModLesson.getUserRetake(lesson, number, student.id, options);

    return {
      lesson,
      student,
      chosen,
      number,
      retakes: student.attempts.map((attempt) => ({
        number: attempt.try,
        label: AddonModLessonHelper.getRetakeLabel(attempt),
      })),
      stats: retake.userstats,
      pages: retake.answerpages.map((page) => ({ ...page, answers: answersOf(page) })),
    };
  }

  protected readonly round = (number: number) => Number(number.toFixed(2));
  /** As the list of students shows it. */
  protected readonly toPercent = Math.round;

  private logView({ id, name }: { id: number; name: string }, retake: number): void {
    const { cmId, userId } = this;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_lesson_get_user_attempt',
      name: `${name}: ${Translate.instant('addon.mod_lesson.detailedstats')}`,
      data: { id, userid: userId, try: retake, category: 'lesson' },
      url: `/mod/lesson/report.php?id=${cmId}&action=reportdetail&userid=${userId}&try=${retake}`,
    });
  }
}

function answersOf(page: AddonModLessonAnswerPage) {
  const isContent = AddonModLesson.answerPageIsContent(page);

  return (page.answerdata?.answers ?? []).map(([answer, statistics]) => ({
    ...(isContent
      ? AddonModLessonHelper.getContentPageAnswerDataFromHtml(answer)
      : AddonModLessonHelper.getQuestionPageAnswerDataFromHtml(answer)),
    statistics,
  }));
}

import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  OnDestroy,
  OnInit,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CoreCourseUnsentWorkComponent } from '@/course/module/unsent-work';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { ACTIVITY_WORK_CHANGED } from '@/services/course/activity-sync';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreOpenHere } from '@/services/sync/open-here';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreProgressBarComponent } from '@/ui/progress-bar/progress-bar';
import { CoreTimerComponent } from '@/ui/timer/timer';
import { AddonModLessonHelper } from '../lesson-helper';
import { type AddonModLessonGiven, END_OF_LESSON } from '../lesson-rules.contract';
import { AddonModLesson } from '../lesson-service';
import { AddonModLessonSync } from '../lesson-sync';
import { AddonModLessonEndComponent } from './end-of-lesson';
import { AddonModLessonFeedbackComponent } from './feedback';
import { OpenRetake } from './open-retake';
import { AddonModLessonQuestionComponent } from './question';

/** Where people play a lesson: a page at a time, what came of their answer, and at the end what they have reached. */
@Component({
  selector: 'page-addon-mod-lesson-player',
  templateUrl: './player-page.html',
  styleUrl: './player-page.scss',
  imports: [
    AddonModLessonEndComponent,
    AddonModLessonFeedbackComponent,
    AddonModLessonQuestionComponent,
    CoreBackButton,
    CoreCourseUnsentWorkComponent,
    CoreFormatTextComponent,
    CoreLoadingComponent,
    CoreNoticeComponent,
    CoreProgressBarComponent,
    CoreTimerComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { 'data-own-input': '' },
})
export class AddonModLessonPlayerPage implements CorePageWithInput, OnInit, OnDestroy {
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  protected readonly siteId = CoreSites.getCurrentSiteId();
  protected readonly component = AddonModLesson.component;
  protected readonly syncService = AddonModLessonSync;

  protected readonly retake = new OpenRetake(this.siteId, this.cmId, {
    untilInSight: () => CoreNavigator.untilInSight(this.element),
    onFailure: (error) => this.showError(error, 'addon.mod_lesson.errorfinish'),
  });
  protected readonly isOnline = CoreNetwork.online;
  protected readonly isBusy = signal(true);
  /** Somebody wants to go on without an answer. */
  protected readonly isAnswerMissing = signal(false);

  protected readonly title = computed(() => {
    const { phase, page, lesson } = this.retake;
    const hasStopped = phase() === 'over' || phase() === 'refused';

    return (hasStopped ? undefined : page()?.page.title) ?? lesson()?.name ?? '';
  });
  protected readonly isQuestion = computed(() => {
    const page = this.retake.page();

    return !!page && AddonModLesson.isQuestionPage(page.page.type);
  });
  protected readonly pageContent = computed(() => {
    const page = this.retake.page();

    return page && AddonModLessonHelper.getPageContentsFromPageData(page);
  });
  protected readonly pageButtons = computed(() => {
    const page = this.retake.page();

    return page && !this.isQuestion()
      ? AddonModLessonHelper.getPageButtonsFromHtml(page.pagecontent)
      : [];
  });
  /** The running score, beside a question and beside what comes of its answer. */
  protected readonly points = computed(() => {
    const { phase, outcome, page } = this.retake;
    const shown = phase() === 'page' ? page() : phase() === 'feedback' ? outcome() : undefined;
    const { earned, total } = shown?.standing ?? {};

    return this.retake.lesson()?.ongoing && total
      ? { score: earned, currenthigh: total }
      : undefined;
  });
  protected readonly hasMenu = computed(() => {
    const lesson = this.retake.lesson();

    return !!lesson && (this.offersPages() || lesson.mediafiles.length > 0);
  });
  private readonly offersPages = computed(
    () =>
      !!this.retake.lesson()?.displaymenu &&
      !this.retake.isReview() &&
      ['page', 'feedback'].includes(this.retake.phase()),
  );
  private readonly isOver = computed(() => this.retake.phase() === 'over');

  private readonly openHere = new CoreOpenHere(this.siteId, () =>
    CoreUtils.ignoreErrors(this.retake.catchUp()),
  );
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly content = viewChild(IonContent, { read: ElementRef<HTMLIonContentElement> });
  private readonly question = viewChild(AddonModLessonQuestionComponent);

  constructor() {
    listen(
      ACTIVITY_WORK_CHANGED,
      ({ modName, instance }) => {
        if (modName === AddonModLesson.modName && instance === this.retake.lesson()?.id) {
          void CoreUtils.ignoreErrors(this.retake.lookUp(this.question()?.isChanged));
        }
      },
      this.siteId,
    );
    effect(() => {
      const phase = this.retake.phase();
      const page = this.retake.page();
      untracked(() => {
        this.isAnswerMissing.set(false);
        if (phase === 'left') {
          void CoreNavigator.leavePage(this.element);
        } else if (phase !== 'starting') {
          void this.showTop();
        }
        if (phase === 'page') {
          this.logView(page!.page.id, page!.page.title);
        } else if (phase === 'over') {
          this.logView(END_OF_LESSON, Translate.instant('addon.mod_lesson.congratulations'));
          CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'lesson' }, this.siteId);
        }
      });
    });
  }

  async ngOnInit(): Promise<void> {
    const reviewed = CoreNavigator.getRouteNumberParam('retake');
    const fromStart = CoreNavigator.takeRouteParam<boolean>('fromStart');
    const chosen = CoreNavigator.getRouteParam<{ number: number }>('chosen');
    try {
      await (reviewed === undefined
        ? this.retake.start({ ...chosen, fromStart })
        : this.retake.startReview(reviewed));
      this.isBusy.set(false);
      await this.openHere.note(`lesson ${this.cmId} ${this.retake.number}`);
    } catch (error) {
      await CoreNavigator.untilInSight(this.element);
      this.showError(error, 'core.course.errorgetmodule');
      await CoreNavigator.back();
    }
  }

  ngOnDestroy(): void {
    this.retake.close();
  }

  takesInput(): boolean {
    const phase = this.retake.phase();

    // A page that a finger swipes away counts as looked at until it is gone: a late answer would begin the attempt.
    return phase === 'starting' || (phase === 'page' && this.isQuestion());
  }

  async canLeave(): Promise<boolean> {
    // What is on its way isn't lost: should the site refuse it, it comes back as a draft.
    return this.isBusy() || ((await this.question()?.canLeave()) ?? true);
  }

  /** Goes on with a button, or with the answer to the question. */
  protected async answer(button?: AddonModLessonGiven): Promise<void> {
    await this.run(async () => {
      const isGiven = await (button ? this.retake.answer(button) : this.question()!.send());
      this.isAnswerMissing.set(!isGiven);
      if (isGiven) {
        this.logContinue();
      }
    }, 'addon.mod_lesson.errorprocess');
  }

  protected async goTo(pageId: number): Promise<void> {
    await this.run(() => this.retake.goTo(pageId), 'addon.mod_lesson.errorloadpage');
  }

  protected async leave(): Promise<void> {
    await CoreNavigator.back();
  }

  protected async review(): Promise<void> {
    await this.run(() => this.retake.review(), 'addon.mod_lesson.errorloadpage');
  }

  protected async showMenu(): Promise<void> {
    const { AddonModLessonMenuModalPage: component } = await import('./menu-modal');
    const currentPage = this.isOver() ? undefined : this.retake.page()?.page.id;
    const pageId = await CoreModals.openSideModal<number>({
      component,
      componentProps: {
        lesson: this.retake.lesson(),
        component: this.component,
        hasPages: this.offersPages(),
        currentPage,
      },
    });
    if (pageId !== undefined && pageId !== currentPage && (await this.mayLeaveQuestion())) {
      await this.goTo(pageId);
    }
  }

  private async mayLeaveQuestion(): Promise<boolean> {
    try {
      return await this.canLeave();
    } catch {
      return false;
    }
  }

  /** What was there stays when it fails. */
  private async run(task: () => Promise<unknown>, failure: string): Promise<void> {
    this.isBusy.set(true);
    try {
      await task();
    } catch (error) {
      this.showError(error, failure);
    } finally {
      this.isBusy.set(false);
    }
  }

  private showError(error: unknown, text: string): void {
    void CoreDomUtils.showErrorModalDefault(error, text, true);
  }

  /** Another page begins at its top, for the eyes and for the keyboard. */
  private async showTop(): Promise<void> {
    await CoreWait.nextTick();
    await this.content()?.nativeElement.scrollToTop(0);
    this.element.querySelector<HTMLElement>('.area')?.focus({ preventScroll: true });
  }

  private logView(pageid: number, title: string): void {
    const url = `/mod/lesson/view.php?id=${this.cmId}&pageid=${pageid}`;
    this.log('mod_lesson_get_page_data', title, url, { pageid });
  }

  private logContinue(): void {
    const title = Translate.instant('addon.mod_lesson.continue');
    this.log('mod_lesson_process_page', title, '/mod/lesson/continue.php');
  }

  private log(ws: string, title: string, url: string, data: { pageid?: number } = {}): void {
    const { id, name } = this.retake.lesson()!;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws,
      name: `${name}: ${title}`,
      data: { id, ...data, category: 'lesson' },
      url,
    });
  }
}

import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  OnInit,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseUnsentWorkComponent } from '@/course/module/unsent-work';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { ACTIVITY_WORK_CHANGED } from '@/services/course/activity-sync';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { isNotReached } from '@/services/sites/failures';
import { CoreSites } from '@/services/sites/sites';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import type { BegunWork } from '@/ui/item-editor/item-draft';
import { visitLink } from '@/ui/link/visit-link';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import {
  ADDON_MOD_FEEDBACK_COMPONENT,
  ADDON_MOD_FEEDBACK_FORM_SUBMITTED,
  ADDON_MOD_FEEDBACK_PAGE_NAME,
  AddonModFeedback,
  AddonModFeedbackIndexTabName,
} from '../feedback-service';
import { AddonModFeedbackSync } from '../feedback-sync';
import { OpenFeedback } from './open-feedback';
import { AddonModFeedbackQuestionsComponent } from './questions';

/** Where people answer a feedback, a page at a time, or look through it. */
@Component({
  selector: 'page-addon-mod-feedback-form',
  templateUrl: './form-page.html',
  styleUrl: './form-page.scss',
  imports: [
    AddonModFeedbackQuestionsComponent,
    CoreCourseUnsentWorkComponent,
    CoreFormatTextComponent,
    CoreLoadingComponent,
    CoreNoticeComponent,
    CorePageHeaderComponent,
    IonButton,
    IonContent,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { 'data-own-input': '' },
})
export class AddonModFeedbackFormPage implements CorePageWithInput, OnInit {
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly siteId = CoreSites.getCurrentSiteId();
  protected readonly component = ADDON_MOD_FEEDBACK_COMPONENT;
  protected readonly syncService = AddonModFeedbackSync;

  protected readonly open = new OpenFeedback(this.siteId, this.cmId);
  protected readonly title = CoreNavigator.getRouteParam('title') ?? '';
  protected readonly isBusy = signal(true);

  /** After the last page, the thanks say already that the answers wait. */
  protected readonly isWorkToTell = computed(() => {
    const isOver = !!this.open.end();

    return ({ entry }: BegunWork) => !isOver || !!(entry as Partial<CoreOfflineEntry>).problem;
  });

  /** Why somebody who is asked can only look at the questions. */
  protected readonly whyNot = computed(() => {
    const { cancomplete, cansubmit, isopen } = this.open.access() ?? {};
    if (!cancomplete || cansubmit) {
      return undefined;
    }

    return isopen
      ? 'addon.mod_feedback.this_feedback_is_already_submitted'
      : 'addon.mod_feedback.feedback_is_not_open';
  });

  /** Whether the feedback's own screen is the one below. */
  private readonly fromIndex = !!CoreNavigator.getRouteParam('fromIndex');
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly content = viewChild(IonContent, { read: ElementRef<HTMLIonContentElement> });
  private readonly questions = viewChild(AddonModFeedbackQuestionsComponent);

  constructor() {
    listen(
      ACTIVITY_WORK_CHANGED,
      ({ modName, instance }) => {
        if (modName === AddonModFeedback.modName && instance === this.open.feedback()?.id) {
          void CoreUtils.ignoreErrors(this.open.lookUp());
        }
      },
      this.siteId,
    );
    effect(() => {
      const phase = this.open.phase();
      this.open.page();
      untracked(() => {
        if (phase !== 'starting') {
          void this.showTop();
        }
        if (phase === 'page' || phase === 'preview') {
          this.logPage();
        }
      });
    });
  }

  async ngOnInit(): Promise<void> {
    try {
      await this.open.start({
        page: CoreNavigator.getRouteNumberParam('page'),
        preview: !!CoreNavigator.getRouteParam('preview'),
      });
      const { isempty, canedititems, canviewreports } = this.open.access()!;
      if (isempty && !canedititems && !canviewreports) {
        throw new CoreError(Translate.instant('core.nopermissiontoaccesspage'));
      }
      this.isBusy.set(false);
      void CoreUtils.ignoreErrors(AddonModFeedback.logView(this.open.feedback()!, this.siteId));
    } catch (error) {
      await CoreNavigator.untilInSight(this.element);
      this.showError(error);
      await CoreNavigator.back();
    }
  }

  takesInput(): boolean {
    return this.open.phase() === 'page';
  }

  async canLeave(): Promise<boolean> {
    // What is on its way isn't lost: should the site refuse it, it comes back as a draft.
    return this.isBusy() || ((await this.questions()?.canLeave()) ?? true);
  }

  /** Sends the page, and goes on or back. What was filled in stays when that fails. */
  protected async gotoPage(goPrevious: boolean): Promise<void> {
    const questions = this.questions()!;
    this.isBusy.set(true);
    try {
      if (!(await questions.leave(goPrevious))) {
        return;
      }
      this.announce(AddonModFeedbackIndexTabName.OVERVIEW);
      if (this.open.phase() === 'over') {
        CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'feedback' }, this.siteId);
      }
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) {
        questions.forgetCaptcha();
      }
      const text = 'addon.mod_feedback.needsconnection';
      this.showError(isNotReached(error) ? new CoreError(Translate.instant(text)) : error);
    } finally {
      this.isBusy.set(false);
    }
  }

  protected async showAnalysis(): Promise<void> {
    const tab = AddonModFeedbackIndexTabName.ANALYSIS;
    if (this.fromIndex) {
      this.announce(tab);
      await CoreNavigator.back();
      return;
    }
    const path = `${ADDON_MOD_FEEDBACK_PAGE_NAME}/${this.courseId}/${this.cmId}`;
    await CoreNavigator.navigateToSitePath(path, { params: { tab }, siteId: this.siteId });
  }

  protected async continue(): Promise<void> {
    const url = this.open.end()?.siteaftersubmit;
    if (!url) {
      await CoreNavigator.back();
      return;
    }
    await visitLink(url, { siteId: this.siteId });
  }

  private announce(tab: AddonModFeedbackIndexTabName): void {
    const { id: feedbackId } = this.open.feedback()!;
    const offline = !!this.open.end()?.isStored;
    CoreEvents.trigger(
      ADDON_MOD_FEEDBACK_FORM_SUBMITTED,
      { feedbackId, tab, offline },
      this.siteId,
    );
  }

  private showError(error: unknown): void {
    void CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
  }

  /** Another page begins at its top, for the eyes and for the keyboard. */
  private async showTop(): Promise<void> {
    await CoreWait.nextTick();
    await this.content()?.nativeElement.scrollToTop(0);
    this.element.querySelector<HTMLElement>('.area')?.focus({ preventScroll: true });
  }

  private logPage(): void {
    const { id, name } = this.open.feedback()!;
    const { number: page } = this.open.page()!;
    const isPreview = this.open.phase() === 'preview';
    const address = isPreview ? 'print' : 'complete';
    const place = page ? `&gopage=${page}` : '';
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: isPreview ? 'mod_feedback_get_items' : 'mod_feedback_get_page_items',
      name,
      data: { id, category: 'feedback', ...(!isPreview && { page }) },
      url: `/mod/feedback/${address}.php?id=${this.cmId}${place}&courseid=${this.courseId}`,
    });
  }
}

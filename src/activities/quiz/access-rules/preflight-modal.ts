import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Input,
  OnInit,
  type Type,
} from '@angular/core';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreSites } from '@/services/sites/sites';
import { CoreDom } from '@/services/util/dom';
import { CoreForms } from '@/services/util/forms';
import { CoreDynamicComponent } from '@/ui/dynamic-component/dynamic-component';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import type { AddonModQuizAnswers } from '../quiz.contract';
import type { AddonModQuizAttemptRecord, AddonModQuizRecord } from '../quiz-service';
import { AddonModQuizAccessRuleDelegate } from './access-rule-delegate';

interface RuleData {
  component: Type<unknown>;
  data: Record<string, unknown>;
}

/** What people have to say or know before they take a quiz. Closes with the values of its form, by their names. */
@Component({
  selector: 'page-addon-mod-quiz-preflight-modal',
  templateUrl: './preflight-modal.html',
  styleUrl: './preflight-modal.scss',
  imports: [
    CoreDynamicComponent,
    CoreLoadingComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModQuizPreflightModalComponent implements OnInit {
  // The kit sets these fields itself, so they can't be signals.
  @Input() title = 'addon.mod_quiz.startattempt';
  @Input({ required: true }) quiz!: AddonModQuizRecord;
  @Input() attempt?: AddonModQuizAttemptRecord;
  @Input() prefetch = false;
  @Input() siteId = CoreSites.getCurrentSiteId();
  @Input() rules: string[] = [];
  /** What was typed before, and refused. */
  @Input() answers: AddonModQuizAnswers = {};

  protected readonly preflightForm = new FormGroup({});
  protected accessRulesData: RuleData[] = [];
  protected loaded = false;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  async ngOnInit(): Promise<void> {
    try {
      const rules = await Promise.all(this.rules.map((rule) => this.getData(rule)));
      this.accessRulesData = rules.filter((rule) => !!rule);
      // Each rule adds its own fields.
      setTimeout(() => this.preflightForm.patchValue(this.answers));
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorloadingrules', true);
    } finally {
      this.loaded = true;
    }
  }

  protected async sendData(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    if (this.preflightForm.valid) {
      CoreForms.triggerFormSubmittedEvent(this.form, false, this.siteId);
      await UiModals.dismiss(this.preflightForm.value);
      return;
    }
    this.preflightForm.markAllAsDirty();
    this.preflightForm.markAllAsTouched();
    if (!(await CoreDom.scrollToInputError(this.element))) {
      void CoreDomUtils.showErrorModal('core.errorinvalidform', true);
    }
  }

  protected async closeModal(): Promise<void> {
    CoreForms.triggerFormCancelledEvent(this.form, this.siteId);
    await UiModals.dismiss();
  }

  private get form(): HTMLFormElement | null {
    return this.element.querySelector('form');
  }

  private async getData(rule: string): Promise<RuleData | undefined> {
    const { preflightForm: form, quiz, attempt, prefetch, siteId, answers } = this;
    const isNeeded = await AddonModQuizAccessRuleDelegate.isPreflightCheckRequiredForRule(
      rule,
      quiz,
      attempt,
      prefetch,
      siteId,
    );
    const component = isNeeded
      ? await AddonModQuizAccessRuleDelegate.getPreflightComponent(rule)
      : undefined;

    return (
      component && { component, data: { rule, quiz, attempt, prefetch, form, siteId, answers } }
    );
  }
}

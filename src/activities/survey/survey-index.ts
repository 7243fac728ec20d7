import { ChangeDetectionStrategy, Component, ElementRef, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseActivityComponentBase } from '@/course/module/activity-base';
import { CoreScreen } from '@/platform/screen';
import { showField } from '@/services/util/first-fault';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import type { AddonModSurveyRecord } from './survey.contract';
import { type AddonModSurveyEntry, AddonModSurveyHelper } from './survey-helper';
import { AddonModSurvey } from './survey-service';
import { AddonModSurveySync, SURVEY_ANSWERS } from './survey-sync';

/** Nothing chosen yet, where an answer is needed and where it isn't. */
const MISSING = '-1';
const NONE = '0';

/** A survey: a form to answer once, and then the way to its results. */
@Component({
  selector: 'addon-mod-survey-index',
  templateUrl: './survey-index.html',
  styleUrl: './survey-index.scss',
  imports: [
    CoreCourseActivityComponent,
    CoreFormatTextComponent,
    CoreLinkDirective,
    CoreMarkRequiredComponent,
    CoreNoticeComponent,
    FormsModule,
    IonButton,
    IonIcon,
    IonRadio,
    IonRadioGroup,
    IonSelect,
    IonSelectOption,
    IonTextarea,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModSurveyIndexComponent extends CoreCourseActivityComponentBase {
  readonly syncService = AddonModSurveySync;

  survey?: AddonModSurveyRecord;
  questions: AddonModSurveyEntry[] = [];
  readonly answers = signal<Record<string, string>>({});

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** Phones have no room for a column for each option. */
  protected get hasColumns(): boolean {
    return CoreScreen.isTablet;
  }

  /** The questions that still need an answer. */
  get missing(): AddonModSurveyEntry[] {
    return this.questions.filter(({ name, required }) => {
      const answer = name && this.answers()[name];

      return name && required && (!answer?.trim() || answer === MISSING);
    });
  }

  isValidResponse(): boolean {
    return !this.missing.length;
  }

  async submit(): Promise<void> {
    const answers = this.answers();
    const summary = AddonModSurveyHelper.summarise(this.questions, answers);
    await this.saveWork(SURVEY_ANSWERS, { data: { ...answers, summary } });
  }

  protected answer({ name }: AddonModSurveyEntry, answer: string): void {
    this.answers.update((answers) => ({ ...answers, [name!]: answer }));
  }

  /** Shows a question that was left out. */
  protected async goTo({ name }: AddonModSurveyEntry): Promise<void> {
    const field = this.host.querySelector<HTMLElement>(`#${CSS.escape(name!)}`)!;
    await showField(field, field.parentElement!);
  }

  protected override getInput(): Record<string, string> | undefined {
    return this.survey?.surveydone || this.hasOffline ? undefined : this.answers();
  }

  protected async fetchContent(): Promise<void> {
    const survey = await AddonModSurvey.getSurvey(this.componentId);
    const unsent = await this.getUnsent(SURVEY_ANSWERS);
    const questions = AddonModSurveyHelper.formatQuestions(survey.questions);
    this.answers.set(await this.fillWith(unsent ?? emptyAnswers(questions)));
    this.questions = questions;
    this.survey = survey;
  }
}

function emptyAnswers(questions: AddonModSurveyEntry[]): Record<string, string> {
  return Object.fromEntries(
    questions.flatMap(({ name, parent, type, required }) => {
      const isText = parent === 0 && type === 0;
      const choice = required ? MISSING : NONE;

      return name ? [[name, isText ? '' : choice]] : [];
    }),
  );
}

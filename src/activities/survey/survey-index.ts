import { ChangeDetectionStrategy, Component, computed, ElementRef, inject } from '@angular/core';
import { FormGroup, FormsModule, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreActivityAnswerBase } from '@/course/module/answer-base';
import { CoreCourseLeftOverComponent } from '@/course/module/left-over';
import { CoreScreen } from '@/platform/screen';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { showField } from '@/services/util/first-fault';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';
import { field } from '@/ui/item-editor/field';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import type { AddonModSurveyRecord } from './survey.contract';
import { type AddonModSurveyEntry, AddonModSurveyHelper } from './survey-helper';
import { AddonModSurvey } from './survey-service';
import { AddonModSurveySync, SURVEY_ANSWERS } from './survey-sync';

/** By the names of the questions. */
type Answers = Record<string, string>;

interface ShownSurvey {
  survey: AddonModSurveyRecord;
  questions: AddonModSurveyEntry[];
}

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
    CoreCourseLeftOverComponent,
    CoreFormatTextComponent,
    CoreItemFormComponent,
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
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModSurveyIndexComponent extends CoreActivityAnswerBase<
  { answers: Answers },
  Answers,
  ShownSurvey
> {
  readonly syncService = AddonModSurveySync;

  protected readonly work = SURVEY_ANSWERS;
  protected readonly form = new FormGroup({ answers: field<Answers>({}) });
  protected readonly editor = this.editorOf(this.form);

  readonly answers = computed(() => this.editor.input().answers);

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  get survey(): AddonModSurveyRecord | undefined {
    return this.content()?.survey;
  }

  get questions(): AddonModSurveyEntry[] {
    return this.content()?.questions ?? [];
  }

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
    await this.saveForm();
  }

  protected answer({ name }: AddonModSurveyEntry, answer: string): void {
    this.form.setValue({ answers: { ...this.answers(), [name!]: answer } });
  }

  /** Shows a question that was left out. */
  protected async goTo({ name }: AddonModSurveyEntry): Promise<void> {
    const field = this.host.querySelector<HTMLElement>(`#${CSS.escape(name!)}`)!;
    await showField(field, field.parentElement!);
  }

  protected toInput({ summary: _, ...answers }: Answers) {
    return { answers };
  }

  protected toData({ answers }: { answers: Answers }): Answers {
    return { ...answers, summary: AddonModSurveyHelper.summarise(this.questions, answers) };
  }

  protected async fetchContent(
    _refresh: boolean,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<ShownSurvey> {
    const { siteId } = this;
    const survey = await AddonModSurvey.getSurvey(this.componentId, { siteId, readingStrategy });

    return { survey, questions: AddonModSurveyHelper.formatQuestions(survey.questions) };
  }

  protected override async prepare({ survey, questions }: ShownSurvey): Promise<void> {
    await this.showForm({ answers: emptyAnswers(questions) }, !survey.surveydone);
  }
}

function emptyAnswers(questions: AddonModSurveyEntry[]): Answers {
  return Object.fromEntries(
    questions.flatMap(({ name, parent, type, required }) => {
      const isText = parent === 0 && type === 0;
      const choice = required ? MISSING : NONE;

      return name ? [[name, isText ? '' : choice]] : [];
    }),
  );
}

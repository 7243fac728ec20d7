import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  input,
  signal,
  type Type,
  untracked,
} from '@angular/core';
import { FormArray, FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreDom } from '@/services/util/dom';
import { CoreDynamicComponent } from '@/ui/dynamic-component/dynamic-component';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { CoreFilesComponent } from '@/ui/files/files';
import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { isWritten, type ShownAssessment, type ShownWorkshop } from '../shown-workshop';
import type { AnswersForm } from '../strategies/aspects';
import { AddonWorkshopAssessmentStrategyDelegate } from '../strategies/strategies';
import type { AddonModWorkshopAspect, AddonModWorkshopAspectAnswer } from '../workshop.contract';
import { AddonModWorkshop } from '../workshop-service';
import { AddonModWorkshopSync, ASSESSMENT } from '../workshop-sync';
import { AddonModWorkshopWaitingComponent } from './waiting';

/** The weights that an assessment can have. */
export const WEIGHTS = Array.from({ length: 17 }, (_, weight) => weight);

/** An assessment: what somebody says about each aspect, and about the whole. With `edit`, they say it here. */
@Component({
  selector: 'addon-mod-workshop-assessment-strategy',
  templateUrl: './assessment-form.html',
  styleUrl: './assessment-form.scss',
  imports: [
    AddonModWorkshopWaitingComponent,
    CoreAttachmentsComponent,
    CoreDynamicComponent,
    CoreFilesComponent,
    CoreFormatTextComponent,
    CoreInputErrorsComponent,
    CoreItemFormComponent,
    CoreLinkDirective,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreMarkRequiredComponent,
    CoreNotSentComponent,
    CoreNoticeComponent,
    CoreRichTextEditorComponent,
    IonButton,
    IonSelect,
    IonSelectOption,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModWorkshopAssessmentStrategyComponent {
  readonly workshop = input.required<ShownWorkshop>();
  readonly assessment = input.required<ShownAssessment>();
  /** The name of the submission. */
  readonly title = input('');
  readonly edit = input(false, { transform: booleanAttribute });
  /** Whether it is the person's own: what they have begun comes back, also when assessing has ended. */
  readonly own = input(false, { transform: booleanAttribute });

  protected readonly component = AddonModWorkshop.component;
  protected readonly weights = WEIGHTS;
  protected readonly form = new FormGroup({
    answers: new Answers([]) as AnswersForm,
    feedback: new FormControl<string | null>(null),
    files: new FormControl<CoreFormFile[]>([], { nonNullable: true }),
    weight: new FormControl(1, { nonNullable: true }),
  });
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: ASSESSMENT,
    sync: AddonModWorkshopSync,
    createId: () => String(this.assessment().id),
    fill: ({ answers, feedbackauthor, weight }) => ({
      answers: this.inOrder(answers),
      feedback: feedbackauthor || null,
      ...(weight !== undefined && { weight }),
    }),
    opensByItself: true,
    read: (id, readingStrategy) => this.readAssessment(Number(id), readingStrategy),
    save: (id, { answers, feedback, files, weight }, base) =>
      AddonModWorkshopSync.save(ASSESSMENT, {
        id,
        instance: this.workshop().id,
        siteId: this.siteId,
        data: {
          ...base,
          title: this.title(),
          // A teacher may have changed what is judged since.
          answers: this.inOrder(answers as AddonModWorkshopAspectAnswer[]),
          feedbackauthor: CoreText.formatHtmlLines(feedback ?? ''),
          ...(this.workshop().access.canallocate && { weight }),
        },
        files,
      }),
  });

  /** What shows the aspects; nothing when the app doesn't know the strategy. */
  protected readonly aspects = signal<Type<unknown> | undefined>(undefined);
  protected readonly state = signal<'loading' | 'unsupported' | 'ready'>('loading');
  protected readonly failure = signal<string | undefined>(undefined);
  /** What is missing shows from the first attempt to save on, until it is there. */
  protected readonly problems = computed(() => {
    const { strategy, form } = this.workshop();
    const answers = this.editor.input().answers as AddonModWorkshopAspectAnswer[];

    return this.wasTried()
      ? AddonWorkshopAssessmentStrategyDelegate.getProblems(strategy, form, answers)
      : {};
  });
  protected readonly isFeedbackMissing = computed(
    () =>
      this.wasTried() && this.workshop().overallfeedbackmode === 2 && !this.editor.input().feedback,
  );
  /** What was begun can be finished, whatever the workshop's phase is by now. */
  protected readonly isForm = computed(() => this.edit() || this.editor.isChanged());
  protected readonly isWritten = computed(() => isWritten(this.assessment()));
  /** Whether there is a form that can be saved. */
  readonly canSave = computed(() => this.state() === 'ready' && this.isForm());
  protected readonly strategy = computed(() => {
    this.aspects();

    return AddonWorkshopAssessmentStrategyDelegate.getStrategy(this.workshop().strategy);
  });
  protected readonly siteUrl = computed(
    () =>
      `${CoreSites.getCurrentSite()?.getURL()}/mod/workshop/view.php?id=${this.workshop().coursemodule}`,
  );

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly wasTried = signal(false);

  constructor() {
    effect(() => {
      const isForm = this.edit() || this.own();
      untracked(() => void this.start(isForm));
    });
    effect(() => {
      const { form } = this.workshop();
      untracked(() => this.followAspects(form));
    });
  }

  hasDataChanged(): boolean {
    return this.editor.isChanged();
  }

  /** Asks before something is lost. */
  canLeave(): Promise<boolean> {
    return this.editor.canLeave();
  }

  /** Sends the assessment, or stores it. Answers whether it is safe, so that the page may go. */
  async saveAssessment(): Promise<boolean> {
    this.wasTried.set(true);
    if (Object.keys(this.problems()).length || this.isFeedbackMissing()) {
      await CoreDom.scrollToInputError(this.editor.element as HTMLElement);
      void CoreDomUtils.showErrorModal('core.errorinvalidform', true);
      return false;
    }

    const isSafe = !this.editor.isChanged() && !this.editor.problem();

    return isSafe || !!(await this.editor.save());
  }

  /** Opens the form; once more, where somebody has saved it and stays on the page. */
  async start(isForm = this.edit() || this.own()): Promise<void> {
    const { id, strategy, form } = this.workshop();
    this.failure.set(undefined);
    this.wasTried.set(false);
    const aspects = await AddonWorkshopAssessmentStrategyDelegate.getComponentForPlugin(strategy);
    this.aspects.set(aspects);
    try {
      if (aspects && isForm) {
        if (this.editor.state() === 'closed' && this.findNew(form).length) {
          this.form.setControl('answers', new Answers(form.map(answerGroup)));
        }
        // Before it is filled, there is nothing to write in.
        await this.editor.open(id, String(this.assessment().id));
        this.followAspects(this.workshop().form);
      }
      this.state.set(aspects ? 'ready' : 'unsupported');
    } catch (error) {
      this.failure.set(CoreErrorHelper.getErrorMessageFromError(error) ?? '');
    }
  }

  /** A teacher may change what is judged while the form is open. */
  private followAspects(aspects: AddonModWorkshopAspect[]): void {
    const added = this.findNew(aspects);
    if (this.editor.state() !== 'editing' || !added.length) {
      return;
    }
    if (this.editor.isChanged()) {
      added.forEach((aspect) => this.form.controls.answers.push(answerGroup(aspect)));
    } else {
      this.editor.close();
      void this.start();
    }
  }

  /** Those for which the form has no fields. */
  private findNew(aspects: AddonModWorkshopAspect[]): AddonModWorkshopAspect[] {
    const known = this.form.controls.answers.getRawValue().map(({ aspectid }) => aspectid);

    return aspects.filter(({ id }) => !known.includes(id));
  }

  /** The answers as the fields stand, also when a teacher has changed what is judged. */
  private inOrder(answers: AddonModWorkshopAspectAnswer[]): AddonModWorkshopAspectAnswer[] {
    return AddonWorkshopAssessmentStrategyDelegate.getOriginalValues(this.workshop().form, answers);
  }

  /** The assessment as the site has it now. */
  private async readAssessment(id: number, readingStrategy: CoreSitesReadingStrategy) {
    const workshop = await AddonModWorkshop.getWorkshop(this.workshop().coursemodule, {
      siteId: this.siteId,
      readingStrategy,
    });
    const assessment = workshop.submissions
      .flatMap(({ assessments }) => assessments)
      .find((other) => other.id === id);
    if (!assessment) {
      return undefined;
    }
    const { current, feedbackauthor, feedbackattachmentfiles, weight, timemodified } = assessment;

    return {
      answers: this.inOrder(current),
      feedback: feedbackauthor || null,
      files: [...feedbackattachmentfiles],
      weight,
      timemodified,
    };
  }
}

const answerGroup = ({ id }: { id: number }) =>
  new FormGroup({
    aspectid: new FormControl<AddonModWorkshopAspectAnswer['aspectid']>(id, { nonNullable: true }),
    grade: new FormControl<number | null>(null),
    comment: new FormControl('', { nonNullable: true }),
  });

/** What was written before a teacher has added an aspect has no answer to that. */
class Answers extends FormArray<ReturnType<typeof answerGroup>> {
  override patchValue(answers: Partial<AddonModWorkshopAspectAnswer>[], options?: object): void {
    const all = this.controls.map((_, at) => answers[at] ?? { grade: null, comment: '' });
    super.patchValue(all, options);
  }
}

import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  input,
  signal,
  untracked,
} from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreGradesHelper } from '@/services/grades/grades-helper';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import type { CoreMenuEntry } from '@/services/util/utils';
import { field } from '@/ui/item-editor/field';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import type { ShownWorkshop } from '../shown-workshop';
import { AddonModWorkshop } from '../workshop-service';
import {
  AddonModWorkshopSync,
  EVALUATION,
  type EvaluatedKind,
  evaluationId,
} from '../workshop-sync';
import { WEIGHTS } from './assessment-form';
import { AddonModWorkshopWaitingComponent } from './waiting';

/** In the place of a grade, while there is none that a teacher gives. */
const NOT_OVERRIDDEN = -1;

/** Where teachers decide about a submission or an assessment. They see only what they may set. */
@Component({
  selector: 'addon-mod-workshop-evaluation',
  templateUrl: './evaluation.html',
  styleUrl: './assessment-form.scss',
  imports: [
    AddonModWorkshopWaitingComponent,
    CoreItemFormComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreRichTextEditorComponent,
    IonSelect,
    IonSelectOption,
    IonToggle,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModWorkshopEvaluationComponent {
  readonly workshop = input.required<ShownWorkshop>();
  readonly kind = input.required<EvaluatedKind>();
  readonly itemId = input.required<number>();
  /** What it is about, for the list of what waits. */
  readonly title = input('');

  protected readonly component = AddonModWorkshop.component;
  protected readonly weights = WEIGHTS;
  protected readonly form = new FormGroup({
    weight: field(1),
    grade: field(NOT_OVERRIDDEN),
    feedback: new FormControl<string | null>(null),
    published: field(false),
  });
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: EVALUATION,
    sync: AddonModWorkshopSync,
    createId: () => evaluationId(this.kind(), this.itemId()),
    fill: ({ weight, grade, feedback, published }) => ({
      ...(weight !== undefined && { weight }),
      ...(grade !== undefined && { grade: grade ?? NOT_OVERRIDDEN }),
      ...(feedback !== undefined && { feedback: feedback || null }),
      ...(published !== undefined && { published }),
    }),
    opensByItself: true,
    read: (_, readingStrategy) => this.readItem(readingStrategy),
    save: (id, { weight, grade, feedback, published }, base) => {
      const may = this.may();

      return AddonModWorkshopSync.save(EVALUATION, {
        id,
        instance: this.workshop().id,
        siteId: this.siteId,
        data: {
          ...base,
          kind: this.kind(),
          itemid: this.itemId(),
          title: this.title(),
          ...(may.weigh && { weight }),
          ...(may.grade && {
            grade: grade === NOT_OVERRIDDEN ? null : grade,
            feedback: CoreText.formatHtmlLines(feedback ?? ''),
          }),
          ...(may.publish && { published }),
        },
      });
    },
  });

  protected readonly may = computed(() => {
    const { canallocate, canoverridegrades, canpublishsubmissions } = this.workshop().access;
    const isAssessment = this.kind() === 'assessment';

    return {
      weigh: isAssessment && canallocate,
      grade: canoverridegrades,
      publish: !isAssessment && canpublishsubmissions,
    };
  });
  protected readonly grades = signal<CoreMenuEntry[]>([]);
  protected readonly isReady = signal(false);
  protected readonly failure = signal<string | undefined>(undefined);

  private readonly siteId = CoreSites.getCurrentSiteId();

  constructor() {
    const start = effect(() => {
      this.itemId();
      untracked(() => void this.start());
      start.destroy();
    });
  }

  hasDataChanged(): boolean {
    return this.editor.isChanged();
  }

  canLeave(): Promise<boolean> {
    return this.editor.canLeave();
  }

  /** Sends what was changed, or stores it. Answers whether all is safe, so that the page may go. */
  async saveEvaluation(): Promise<boolean> {
    const isSafe = !this.editor.isChanged() && !this.editor.problem();

    return isSafe || !!(await this.editor.save());
  }

  /** Opens the form; once more, where somebody has saved it and stays on the page. */
  async start(): Promise<void> {
    this.failure.set(undefined);
    try {
      const { id, grade, gradinggrade } = this.workshop();
      const grades = await CoreGradesHelper.makeGradesMenu(
        this.kind() === 'assessment' ? gradinggrade : grade,
        undefined,
        Translate.instant('addon.mod_workshop.notoverridden'),
        NOT_OVERRIDDEN,
      );
      await this.editor.open(id, evaluationId(this.kind(), this.itemId()));
      const given = this.form.getRawValue().grade;
      const isListed = grades.some(({ value }) => value === given);
      this.grades.set(isListed ? grades : [{ label: String(given), value: given }, ...grades]);
      this.isReady.set(true);
    } catch (error) {
      this.failure.set(CoreErrorHelper.getErrorMessageFromError(error) ?? '');
    }
  }

  /** What the site has now. */
  private async readItem(readingStrategy: CoreSitesReadingStrategy) {
    const { submissions } = await AddonModWorkshop.getWorkshop(this.workshop().coursemodule, {
      siteId: this.siteId,
      readingStrategy,
    });
    const hasId = ({ id }: { id: number }) => id === this.itemId();
    if (this.kind() === 'submission') {
      const submission = submissions.find(hasId);

      return (
        submission && {
          grade: submission.gradeover ?? NOT_OVERRIDDEN,
          feedback: submission.feedbackauthor || null,
          published: submission.published,
          timemodified: submission.timeevaluated,
        }
      );
    }
    const assessment = submissions.flatMap(({ assessments }) => assessments).find(hasId);

    return (
      assessment && {
        weight: assessment.weight,
        grade: assessment.gradinggradeover ?? NOT_OVERRIDDEN,
        feedback: assessment.feedbackreviewer || null,
        timemodified: assessment.timeevaluated,
      }
    );
  }
}

import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import {
  type FormArray,
  type FormControl,
  type FormGroup,
  ReactiveFormsModule,
} from '@angular/forms';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import type { AddonModWorkshopAspectAnswer } from '../workshop.contract';
import type { ShownWorkshop } from '../shown-workshop';
import type { AddonWorkshopAssessmentStrategyHandler } from './strategies';

/** The answers as a form, in the order of the aspects. */
export type AnswersForm = FormArray<
  FormGroup<{
    aspectid: FormControl<number>;
    grade: FormControl<number | null>;
    comment: FormControl<string>;
  }>
>;

/** What is judged in a submission: with fields for the answers, or with what somebody has said. */
@Component({
  selector: 'addon-mod-workshop-aspects',
  templateUrl: './aspects.html',
  styleUrl: './aspects.scss',
  imports: [
    CoreFormatTextComponent,
    CoreInputErrorsComponent,
    IonRadio,
    IonRadioGroup,
    IonSelect,
    IonSelectOption,
    IonTextarea,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModWorkshopAspectsComponent {
  readonly workshop = input.required<ShownWorkshop>();
  readonly strategy = input.required<AddonWorkshopAssessmentStrategyHandler>();
  /** What somebody has said. */
  readonly current = input<AddonModWorkshopAspectAnswer[]>([]);
  /** Where people say it. */
  readonly answers = input<AnswersForm>();
  /** Keys of texts, by the ids of the aspects. */
  readonly problems = input<Record<number, string>>({});

  protected fieldsOf(aspectId: number) {
    return this.answers()?.controls.find(({ controls }) => controls.aspectid.value === aspectId);
  }

  protected readonly aspects = computed(() => {
    const { getOptions, comments } = this.strategy();

    return this.workshop().form.map((aspect, index) => {
      const options = getOptions(aspect);
      const answer = this.current().find(({ aspectid }) => aspectid === aspect.id);

      return {
        ...aspect,
        options,
        number: index + 1,
        hasComment: comments > 0,
        answer: options.find(({ value }) => value === answer?.grade)?.label,
        comment: answer?.comment,
      };
    });
  });
}

import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  OnInit,
  output,
  signal,
} from '@angular/core';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CoreText } from '@/services/text/text';
import { formatDecimal, parseDecimal } from '@/services/util/numbers';
import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';
import { numberKeyboard } from '@/ui/form-controls/number-keyboard';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { field } from '@/ui/item-editor/field';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreRecaptchaComponent } from '@/ui/recaptcha/recaptcha';
import { CoreSpacerComponent } from '@/ui/spacer/spacer';
import { AddonModFeedbackHelper, type AddonModFeedbackFormItem } from '../feedback-helper';
import {
  type AddonModFeedbackAnswer,
  type AddonModFeedbackAnswers,
  type AddonModFeedbackItem,
  isQuestion,
} from '../feedback-rules.contract';
import { ADDON_MOD_FEEDBACK_COMPONENT } from '../feedback-service';
import { AddonModFeedbackSync, FEEDBACK_PAGE } from '../feedback-sync';
import { draftPlace, type OpenFeedback, type ShownPage } from './open-feedback';

/** The questions of a page. What somebody has answered outlives the page and the browser. */
@Component({
  selector: 'addon-mod-feedback-questions',
  templateUrl: './questions.html',
  styleUrl: './questions.scss',
  imports: [
    CoreFormatTextComponent,
    CoreInputErrorsComponent,
    CoreItemFormComponent,
    CoreMarkRequiredComponent,
    CoreNoticeComponent,
    CoreRecaptchaComponent,
    CoreSpacerComponent,
    IonButton,
    IonCheckbox,
    IonIcon,
    IonInput,
    IonRadio,
    IonRadioGroup,
    IonSelect,
    IonSelectOption,
    IonTextarea,
    NgTemplateOutlet,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModFeedbackQuestionsComponent implements OnInit {
  readonly open = input.required<OpenFeedback>();
  readonly shown = input.required<ShownPage>();

  /** Somebody wants to go on, or back. */
  readonly left = output<'on' | 'back'>();

  protected readonly component = ADDON_MOD_FEEDBACK_COMPONENT;
  protected readonly numberKeyboard = numberKeyboard();
  protected readonly isOnline = CoreNetwork.online;
  protected readonly isPreview = computed(() => this.open().phase() === 'preview');
  protected readonly feedback = computed(() => this.open().feedback()!);
  protected readonly form = new FormGroup({ given: field<AddonModFeedbackAnswers>({}) });
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: FEEDBACK_PAGE,
    sync: AddonModFeedbackSync,
    isSingle: true,
    fill: ({ step }) => ({ given: step.answers }),
    save: async (id) => {
      const isLeft = await this.open().gotoPage(id, this.items(), this.goesBack);
      return isLeft ? { state: 'stored' } : undefined;
    },
  });
  /** Numbers as they are typed: whoever has got to "-0" goes on to "-0.5". */
  protected readonly given = computed(() => this.editor.input().given);
  private readonly answers = computed<AddonModFeedbackAnswers>(() => {
    const given = this.given();
    const numbers = this.shown().items.filter(({ typ, id }) => typ === 'numeric' && given[id]);

    return {
      ...given,
      ...Object.fromEntries(numbers.map(({ id }) => [id, readNumber(given[id])])),
    };
  });
  protected readonly items = computed(() => {
    const answers = this.answers();
    const items = this.open()
      .getAsked(this.shown(), answers)
      .map((item) => AddonModFeedbackHelper.getItemForm(item, this.isPreview(), answers[item.id]))
      .filter((item) => !!item);

    return this.isChecked() ? AddonModFeedbackHelper.checkItems(items) : items;
  });
  protected readonly hasNextPage = computed(() =>
    this.open().hasNextPage(this.shown(), this.answers()),
  );
  /** `core-recaptcha` writes its answer into a field. */
  protected readonly captchaAnswers = computed(() => {
    const ids = this.shown().items.filter(({ typ }) => typ === 'captcha');
    const fields = ids.map(({ id }) => [
      id,
      {
        get: () => this.given()[id],
        set: (answer: AddonModFeedbackAnswer) => this.answer(id, answer),
      },
    ]);

    return Object.defineProperties({}, Object.fromEntries(fields)) as Record<string, unknown>;
  });

  /** Whether to mark what is missing or wrong: once somebody wants to go on. */
  private readonly isChecked = signal(false);
  private opening?: Promise<unknown>;
  private goesBack = false;

  async ngOnInit(): Promise<void> {
    const { number, items, answers, isIncomplete } = this.shown();
    const saved = Object.fromEntries(
      items.filter(isQuestion).map((item) => [item.id, fieldOf(item, answers[item.id])]),
    );
    this.form.setValue({ given: saved });
    if (!this.isPreview()) {
      this.isChecked.set(!!isIncomplete);
      const { id } = this.feedback();
      this.opening = this.editor.open(id, undefined, draftPlace(id, number));
      await this.opening;
    }
  }

  /** Asks before something is lost that somebody has filled in. */
  canLeave(): Promise<boolean> {
    return this.editor.canLeave();
  }

  /** Sends the answers, and shows another page. Fails when the site refuses them; what is missing or wrong shows. */
  async leave(goesBack: boolean): Promise<boolean> {
    await this.opening;
    this.goesBack = goesBack;
    const isLeft = !!(await this.editor.save());
    if (!isLeft) {
      this.isChecked.set(true);
    }

    return isLeft;
  }

  /** Each proof that somebody is no program serves for one try. */
  forgetCaptcha(): void {
    this.shown()
      .items.filter(({ typ }) => typ === 'captcha')
      .forEach(({ id }) => this.answer(id, ''));
  }

  protected submit(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    this.left.emit('on');
  }

  protected answer(id: number, answer: AddonModFeedbackAnswer | null | undefined): void {
    this.form.setValue({ given: { ...this.given(), [id]: answer ?? '' } });
  }

  protected toggle(
    { id, choices = [] }: AddonModFeedbackFormItem,
    value: string,
    on: boolean,
  ): void {
    const former = [this.given()[id] ?? []].flat();
    const chosen = choices
      .map((choice) => choice.value)
      .filter((other) => (other === value ? on : former.includes(other)));
    this.answer(id, chosen);
  }

  protected isChosen({ value }: AddonModFeedbackFormItem, choice: string): boolean {
    return Array.isArray(value) && value.includes(choice);
  }

  protected writtenNumber(id: number): string {
    const answer = this.given()[id] ?? '';

    return typeof answer === 'number' ? formatDecimal(answer) : String(answer);
  }

  /** What fields and selects are called: they take a plain text. */
  protected plain(markup: string): string {
    return CoreText.cleanTags(markup, { singleLine: true });
  }
}

/** A number as people write it in their language. What can't be read as one stays as it was typed, and counts as wrong. */
const readNumber = (answer: AddonModFeedbackAnswer): AddonModFeedbackAnswer =>
  typeof answer === 'number' ? answer : (parseDecimal(String(answer)) ?? answer);

/** What its field begins with. Each proof that somebody is no program serves for one try. */
function fieldOf(
  { typ, display }: AddonModFeedbackItem,
  answer: AddonModFeedbackAnswer | undefined,
): AddonModFeedbackAnswer {
  if (answer === undefined || typ === 'captcha') {
    return display === 'checkboxes' ? [] : '';
  }

  return typeof answer === 'number' ? formatDecimal(answer) : answer;
}

import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  input,
  OnDestroy,
  OnInit,
  output,
  signal,
} from '@angular/core';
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

import { InputDraft } from '@/course/module/input-draft';
import { CoreNetwork } from '@/platform/network';
import { CoreText } from '@/services/text/text';
import { CoreInputState } from '@/services/util/input-state';
import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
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
import { draftKey, type OpenFeedback, type ShownPage } from './open-feedback';

/** The questions of a page. What somebody has answered outlives the page and the browser. */
@Component({
  selector: 'addon-mod-feedback-questions',
  templateUrl: './questions.html',
  styleUrl: './questions.scss',
  imports: [
    CoreFormatTextComponent,
    CoreInputErrorsComponent,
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
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModFeedbackQuestionsComponent implements OnInit, OnDestroy {
  readonly open = input.required<OpenFeedback>();
  readonly shown = input.required<ShownPage>();
  readonly siteId = input.required<string>();

  /** Somebody wants to go on, or with `goPrevious` back. */
  readonly left = output<{ items: AddonModFeedbackFormItem[]; goPrevious: boolean }>();

  protected readonly component = ADDON_MOD_FEEDBACK_COMPONENT;
  protected readonly isOnline = CoreNetwork.online;
  protected readonly isPreview = computed(() => this.open().phase() === 'preview');
  protected readonly feedback = computed(() => this.open().feedback()!);
  /** Numbers as they are typed: whoever has got to "-0" goes on to "-0.5". */
  protected readonly given = signal<AddonModFeedbackAnswers>({});
  private readonly answers = computed<AddonModFeedbackAnswers>(() => {
    const given = this.given();
    const numbers = this.shown().items.filter(({ typ, id }) => typ === 'numeric' && given[id]);

    return { ...given, ...Object.fromEntries(numbers.map(({ id }) => [id, Number(given[id])])) };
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
  private readonly input = new CoreInputState(() => (this.isPreview() ? undefined : this.given()));
  private readonly draft = new InputDraft(() =>
    draftKey(this.siteId(), this.feedback().id, this.shown().number),
  );

  constructor() {
    effect(() => {
      const given = this.given();
      this.input.follow();
      this.draft.follow(this.input.isChanged ? given : undefined);
    });
  }

  async ngOnInit(): Promise<void> {
    const { items, answers, isIncomplete } = this.shown();
    const saved = Object.fromEntries(
      items.filter(isQuestion).map((item) => [item.id, fieldOf(item, answers[item.id])]),
    );
    if (this.isPreview()) {
      this.given.set(saved);
      return;
    }
    this.isChecked.set(!!isIncomplete);
    this.given.set(this.input.fillWith(saved) as AddonModFeedbackAnswers);
    const begun = await this.draft.read(saved);
    if (begun) {
      this.given.set(begun);
    }
  }

  ngOnDestroy(): void {
    this.input.end();
  }

  /** Asks before something is lost that somebody has filled in. */
  async canLeave(): Promise<boolean> {
    await this.input.canLeave();
    this.draft.end();

    return true;
  }

  /** The answers are safe elsewhere. */
  noteSent(): void {
    this.draft.end();
  }

  /** Shows what is missing or wrong. */
  check(): void {
    this.isChecked.set(true);
  }

  /** Each proof that somebody is no program serves for one try. */
  forgetCaptcha(): void {
    this.shown()
      .items.filter(({ typ }) => typ === 'captcha')
      .forEach(({ id }) => this.answer(id, ''));
  }

  protected leave(goPrevious: boolean): void {
    this.left.emit({ items: this.items(), goPrevious });
  }

  protected submit(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    this.leave(false);
  }

  protected answer(id: number, answer: AddonModFeedbackAnswer | null | undefined): void {
    this.given.update((given) => ({ ...given, [id]: answer ?? '' }));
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

  /** What fields and selects are called: they take a plain text. */
  protected plain(markup: string): string {
    return CoreText.cleanTags(markup, { singleLine: true });
  }
}

/** What its field begins with. Each proof that somebody is no program serves for one try. */
function fieldOf(
  { typ, display }: AddonModFeedbackItem,
  answer: AddonModFeedbackAnswer | undefined,
): AddonModFeedbackAnswer {
  if (answer === undefined || typ === 'captcha') {
    return display === 'checkboxes' ? [] : '';
  }

  return typ === 'numeric' ? String(answer) : answer;
}

import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input, OnInit, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonInput } from '@ionic/angular/ion-input';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreText } from '@/services/text/text';
import { numberKeyboard } from '@/ui/form-controls/number-keyboard';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { field } from '@/ui/item-editor/field';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { AddonModLessonHelper } from '../lesson-helper';
import { type AddonModLessonGiven, isGiven } from '../lesson-rules.contract';
import { AddonModLessonSync, LESSON_STEP } from '../lesson-sync';
import type { OpenRetake, ShownPage } from './open-retake';

/** Where people answer the question of a page. What they have begun outlives the page and the browser. */
@Component({
  selector: 'addon-mod-lesson-question',
  templateUrl: './question.html',
  styleUrl: './question.scss',
  imports: [
    CoreFormatTextComponent,
    CoreItemFormComponent,
    CoreRichTextEditorComponent,
    IonButton,
    IonCheckbox,
    IonInput,
    IonRadio,
    IonRadioGroup,
    IonSelect,
    IonSelectOption,
    NgTemplateOutlet,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModLessonQuestionComponent implements OnInit {
  readonly shown = input.required<ShownPage>();
  readonly retake = input.required<OpenRetake>();
  readonly component = input.required<string>();
  readonly cmId = input.required<number>();

  /** Somebody wants to have the answer sent. */
  readonly answered = output();

  protected readonly numberKeyboard = numberKeyboard();
  protected readonly page = computed(() => this.shown().page);
  protected readonly form = new FormGroup({ given: field<AddonModLessonGiven>({}) });
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: LESSON_STEP,
    sync: AddonModLessonSync,
    isSingle: true,
    describe: ({ given }) => ({
      title: this.page().title,
      text: AddonModLessonHelper.describeAnswer(this.shown(), given),
      retake: this.retake().number,
    }),
    fill: ({ step }) => ({ given: step.given }),
    save: async (id, { given }) =>
      (await this.retake().answer(given, id)) ? { state: 'stored' } : undefined,
  });
  protected readonly given = computed(() => this.editor.input().given);
  /** The editor of essays works on it. */
  protected readonly essay = new FormControl<string | null>(null);

  private opening?: Promise<unknown>;

  constructor() {
    this.essay.valueChanges.pipe(takeUntilDestroyed()).subscribe((text) => {
      if ((text ?? '') !== (this.given().text ?? '')) {
        this.change({ text: text ?? '' });
      }
    });
    this.form.valueChanges.pipe(takeUntilDestroyed()).subscribe(({ given }) => {
      if (this.page().type === 'essay' && (given?.text ?? '') !== (this.essay.value ?? '')) {
        this.essay.setValue(given?.text ?? null);
      }
    });
  }

  async ngOnInit(): Promise<void> {
    const { number, lesson } = this.retake();
    const { id } = lesson()!;
    this.form.setValue({ given: this.shown().given ?? {} });
    this.opening = this.editor.open(id, undefined, `${id} ${number} ${this.page().id}`);
    await this.opening;
  }

  /** Asks before something is lost that somebody has filled in. */
  canLeave(): Promise<boolean> {
    return this.editor.canLeave();
  }

  /** Whether somebody has filled in something that wasn't sent. */
  get isChanged(): boolean {
    return this.editor.isChanged();
  }

  /** Answers false when nothing was filled in. Fails when the site refuses the answer. */
  async send(): Promise<boolean> {
    await this.opening;

    // An empty answer is no matter for the site.
    return isGiven(this.page().type, this.given()) && !!(await this.editor.save());
  }

  protected submit(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    this.answered.emit();
  }

  protected change(change: AddonModLessonGiven): void {
    this.form.setValue({ given: { ...this.given(), ...change } });
  }

  protected toggle(id: number, isChosen: boolean): void {
    const others = (this.given().answerids ?? []).filter((other) => other !== id);
    this.change({ answerids: isChosen ? [...others, id].sort((a, b) => a - b) : others });
  }

  protected match(id: number, match: number): void {
    this.change({ matches: { ...this.given().matches, [id]: match } });
  }

  /** Selects take a plain name. */
  protected nameOf(markup: string): string {
    return CoreText.cleanTags(markup, { singleLine: true });
  }
}

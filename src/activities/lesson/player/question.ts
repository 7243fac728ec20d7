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
import { FormControl } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonInput } from '@ionic/angular/ion-input';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { InputDraft } from '@/course/module/input-draft';
import { CoreText } from '@/services/text/text';
import { CoreInputState } from '@/services/util/input-state';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import type { AddonModLessonGiven } from '../lesson-rules.contract';
import type { ShownPage } from './open-retake';

/** Where people answer the question of a page. What they have begun outlives the page and the browser. */
@Component({
  selector: 'addon-mod-lesson-question',
  templateUrl: './question.html',
  styleUrl: './question.scss',
  imports: [
    CoreFormatTextComponent,
    CoreRichTextEditorComponent,
    IonButton,
    IonCheckbox,
    IonInput,
    IonRadio,
    IonRadioGroup,
    IonSelect,
    IonSelectOption,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModLessonQuestionComponent implements OnInit, OnDestroy {
  readonly shown = input.required<ShownPage>();
  /** Names the place of the answer, for its draft. */
  readonly draftId = input.required<string>();
  readonly siteId = input.required<string>();
  readonly component = input.required<string>();
  readonly cmId = input.required<number>();
  readonly courseId = input.required<number>();

  readonly answered = output<AddonModLessonGiven>();

  protected readonly page = computed(() => this.shown().page);
  protected readonly given = signal<AddonModLessonGiven>({});
  /** The editor of essays works on it. */
  protected readonly essay = new FormControl<string | null>(null);

  private readonly input = new CoreInputState(() => this.given());
  private readonly draft = new InputDraft(() => ({ siteId: this.siteId(), id: this.draftId() }));
  private readonly changes = this.essay.valueChanges.subscribe((text) => {
    if ((text ?? '') !== (this.given().text ?? '')) {
      this.change({ text: text ?? '' });
    }
  });

  constructor() {
    effect(() => {
      const given = this.given();
      this.input.follow();
      this.draft.follow(this.input.isChanged ? given : undefined);
    });
  }

  async ngOnInit(): Promise<void> {
    const saved = this.shown().given ?? {};
    this.fill(this.input.fillWith(saved));
    const begun = await this.draft.read(saved);
    if (begun) {
      this.fill(begun);
    }
  }

  ngOnDestroy(): void {
    this.changes.unsubscribe();
    this.input.end();
  }

  /** Asks before something is lost that somebody has filled in. */
  async canLeave(): Promise<boolean> {
    await this.input.canLeave();
    this.draft.end();

    return true;
  }

  /** Whether somebody has filled in something that wasn't sent. */
  get isChanged(): boolean {
    return this.input.isChanged;
  }

  /** The answer is safe elsewhere. */
  noteSent(): void {
    this.draft.end();
  }

  protected submit(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    this.answered.emit(this.given());
  }

  protected change(change: AddonModLessonGiven): void {
    this.given.update((given) => ({ ...given, ...change }));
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

  private fill(given: AddonModLessonGiven): void {
    this.given.set(given);
    if (this.page().type === 'essay') {
      this.essay.setValue(given.text ?? null);
    }
  }
}

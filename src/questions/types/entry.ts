import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { numberKeyboard } from '@/ui/form-controls/number-keyboard';
import { CoreQuestionComponentBase } from '../question-base';
import { CoreQuestionTextComponent } from '../question-text';

/** A question that is answered with a few words or a number. */
@Component({
  selector: 'core-question-entry',
  template: `
    <core-question-text [id]="textId" [of]="this" [text]="question().text" />
    @if (field) {
      <label>
        <span>{{ 'core.question.answer' | translate }}</span>
        <input
          type="text"
          autocomplete="off"
          autocapitalize="off"
          spellcheck="false"
          [attr.inputmode]="keyboard"
          [attr.aria-describedby]="textId"
          [class]="field.className"
          [name]="field.name"
          [value]="value"
          [disabled]="field.disabled || review()"
        />
      </label>
    }
  `,
  styleUrl: './types.scss',
  imports: [CoreQuestionTextComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreQuestionEntryComponent extends CoreQuestionComponentBase {
  protected field?: HTMLInputElement;
  protected value = '';
  protected keyboard?: string;

  protected init(): void {
    this.field =
      this.initComponent()?.querySelector<HTMLInputElement>(
        '.question-answer input[type="text"]',
      ) ?? undefined;
    this.value = this.field?.getAttribute('value') ?? '';
    const keyboard = this.field?.inputMode;
    this.keyboard = keyboard === 'decimal' ? numberKeyboard() : keyboard || undefined;
  }
}

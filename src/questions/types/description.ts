import { ChangeDetectionStrategy, Component } from '@angular/core';

import { CoreQuestionComponentBase } from '../question-base';
import { CoreQuestionTextComponent } from '../question-text';

/** A text between questions. */
@Component({
  selector: 'addon-qtype-description',
  template: `
    @if (seenInput) {
      <input type="hidden" [name]="seenInput.name" [value]="seenInput.value" />
    }
    <core-question-text [of]="this" [text]="question().text" />
  `,
  imports: [CoreQuestionTextComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonQtypeDescriptionComponent extends CoreQuestionComponentBase {
  /** Tells the site that the person has come past it. */
  protected seenInput?: { name: string; value: string };

  protected init(): void {
    this.seenInput =
      this.initComponent()?.querySelector<HTMLInputElement>('input[type="hidden"][name*="seen"]') ??
      undefined;
  }
}

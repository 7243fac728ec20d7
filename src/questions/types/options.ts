import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreQuestionComponentBase } from '../question-base';
import { CoreQuestionTextComponent } from '../question-text';

interface Option {
  name: string;
  value: string;
  isBox: boolean;
  isChosen: boolean;
  text: string;
  /** How it was judged, when it was chosen. */
  verdict?: 'correct' | 'incorrect';
}

/** A question with options, of which people choose one or several. */
@Component({
  selector: 'core-question-options',
  templateUrl: './options.html',
  styleUrl: './types.scss',
  imports: [CoreQuestionTextComponent, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreQuestionOptionsComponent extends CoreQuestionComponentBase {
  protected prompt = '';
  protected options: Option[] = [];
  protected isDisabled = false;

  protected init(): void {
    const root = this.initComponent();
    this.prompt = root?.querySelector('.question-prompt')?.textContent.trim() ?? '';
    const rows = root?.querySelectorAll('.question-option') ?? [];
    this.options = Array.from(rows, (row) => {
      const field = row.querySelector<HTMLInputElement>('input:not([type="hidden"])')!;
      this.isDisabled ||= field.disabled;
      return {
        name: field.name,
        value: field.value,
        isBox: field.type === 'checkbox',
        isChosen: field.hasAttribute('checked'),
        text: row.querySelector('label')?.innerHTML ?? '',
        verdict: (['correct', 'incorrect'] as const).find((name) => row.classList.contains(name)),
      };
    });
  }
}

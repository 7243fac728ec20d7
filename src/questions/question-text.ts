import { ChangeDetectionStrategy, Component, input } from '@angular/core';

import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import type { CoreQuestionComponentBase } from './question-base';

/** A part of a question's markup: `<core-question-text [of]="this" [text]="option.text" />`. */
@Component({
  selector: 'core-question-text',
  template: `
    <core-format-text
      [text]="text()"
      [component]="of().component()"
      [componentId]="of().componentId()"
    />
  `,
  styles: ':host { display: block; min-width: 0 }',
  imports: [CoreFormatTextComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreQuestionTextComponent {
  /** The component whose question it belongs to. */
  readonly of =
    input.required<
      Pick<
        CoreQuestionComponentBase,
        'component' | 'componentId' | 'contextLevel' | 'contextInstanceId' | 'courseId'
      >
    >();
  readonly text = input<string>();
}

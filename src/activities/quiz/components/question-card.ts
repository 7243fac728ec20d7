import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreQuestionRecord } from '@/questions/question-record';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { AddonModQuizHelper } from '../quiz-helper';

/** A question with its number, its state and its marks. Others scroll to it by its id. */
@Component({
  selector: 'addon-mod-quiz-question-card',
  template: `
    <section
      class="card"
      [id]="'addon-mod_quiz-question-' + question().slot"
      [attr.aria-labelledby]="headingId"
    >
      <header>
        <h2 tabindex="-1" [id]="headingId">
          @if (isQuestion) {
            {{ 'core.question.questionno' | translate: { $a: question().questionnumber } }}
          } @else {
            {{ 'core.question.information' | translate }}
          }
        </h2>
        @if (question().status || mark) {
          <div class="addon-mod_quiz-question-note">
            @if (question().status) {
              <p>{{ question().status }}</p>
            }
            @if (mark) {
              <p><core-format-text [text]="mark" [filter]="false" /></p>
            }
          </div>
        }
      </header>
      <ng-content />
    </section>
  `,
  styles: `
    :host {
      display: block;
    }
    :host(:not(:first-child)) {
      border-block-start: var(--hairline);
    }
    .card {
      display: flex;
      flex-direction: column;
      gap: var(--space-4);
      padding-block: var(--space-4) var(--space-6);
      scroll-margin-top: var(--space-4);
    }
    header {
      display: flex;
      justify-content: space-between;
      gap: var(--space-4);
    }
    h2 {
      font-size: var(--text-lead);
    }
    .addon-mod_quiz-question-note {
      margin-block: var(--space-1);
      color: var(--text-quiet);
      font-size: var(--text-small);
      text-align: end;
    }
    p {
      margin: 0;
    }
  `,
  imports: [CoreFormatTextComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModQuizQuestionCardComponent {
  readonly question = input.required<CoreQuestionRecord>();

  protected get isQuestion(): boolean {
    const { type, questionnumber } = this.question();

    return type !== 'description' && !!questionnumber;
  }

  protected get headingId(): string {
    return `addon-mod_quiz-heading-${this.question().slot}`;
  }

  protected get mark(): string {
    return AddonModQuizHelper.getQuestionMark(this.question());
  }
}

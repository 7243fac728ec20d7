import {
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  signal,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreQuestionHelper } from '@/questions/question-helper';
import type { CoreQuestionRecord } from '@/questions/question-record';
import { Translate } from '@/services/lang/translate';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { AddonModQuizHelper } from '../quiz-helper';

/** Those of a question that the site hasn't judged. */
const OPEN_STATES = ['notyetanswered', 'answersaved', 'invalidanswer'];
const FIELDS =
  'input:checked, input[type="text"], input[type="number"], textarea, select, [contenteditable="true"], core-file, core-local-file';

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
        @if (status() || mark) {
          <div class="addon-mod_quiz-question-note">
            @if (status()) {
              <p>{{ status() }}</p>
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
      gap: 0 var(--space-4);

      @container page (max-width: 17rem) {
        flex-direction: column;
      }
    }
    h2 {
      font-size: var(--text-lead);
    }
    .addon-mod_quiz-question-note {
      margin-block: var(--space-1);
      color: var(--text-quiet);
      font-size: var(--text-small);
      text-align: end;

      @container page (max-width: 17rem) {
        text-align: start;
      }
    }
    p {
      margin: 0;
    }
  `,
  imports: [CoreFormatTextComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '(input)': 'noteInput()', '(change)': 'noteInput()' },
})
export class AddonModQuizQuestionCardComponent {
  readonly question = input.required<CoreQuestionRecord>();

  /** What the site says, until somebody gives or takes back an answer. */
  protected readonly status = computed(() => {
    const { status, stateclass } = this.question();
    const answer = this.answer();
    if (!status || !answer || !OPEN_STATES.includes(stateclass)) {
      return status;
    }

    return Translate.instant(`addon.mod_quiz.${answer}`);
  });

  /** Nothing while the question is as the site has sent it. */
  private readonly answer = signal<'noanswer' | 'lacksfiles' | 'answered' | undefined>(undefined);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected noteInput(): void {
    const question = this.question();
    const hasAnswer = [...this.element.querySelectorAll(FIELDS)].some(isFilled);
    const lacksFiles = CoreQuestionHelper.lacksFiles(question, question.attachments?.length ?? 0);
    this.answer.set(hasAnswer ? (lacksFiles ? 'lacksfiles' : 'answered') : 'noanswer');
  }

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

function isFilled(field: Element): boolean {
  const text = 'value' in field ? String(field.value) : field.textContent;

  return field.matches('select') ? !['', '0'].includes(text) : !!text.trim();
}

import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';

import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import type { AddonModBookTocChapter } from './book-service';

/** The chapters of a book, to choose one. */
@Component({
  selector: 'addon-mod-book-chapter-list',
  template: `
    <ol>
      @for (chapter of chapters(); track chapter.id) {
        <li [class.inside]="chapter.isSubchapter">
          <button
            type="button"
            [attr.aria-current]="chapter.id === selected() ? 'true' : null"
            (click)="choose.emit(chapter.id)"
          >
            <core-format-text [text]="chapter.title" />
          </button>
        </li>
      }
    </ol>
  `,
  styles: `
    ol {
      margin: 0;
      padding: 0;
      list-style: none;
    }
    .inside {
      padding-inline-start: var(--space-6);
    }
    button {
      width: 100%;
      min-height: var(--target);
      padding: var(--space-2) var(--row-inset);
      border: 0;
      border-block-end: var(--hairline);
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
      overflow-wrap: anywhere;
      cursor: pointer;
    }
    [aria-current] {
      color: var(--accent-text);
      font-weight: var(--weight-strong);
    }
  `,
  imports: [CoreFormatTextComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModBookChapterListComponent {
  readonly chapters = input.required<AddonModBookTocChapter[]>();
  /** The id of the chapter where the person is. */
  readonly selected = input<number>();

  readonly choose = output<number>();
}

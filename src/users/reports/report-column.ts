import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreReportBuilder } from './report-builder';
import type { CoreReportBuilderCell } from './report-builder.contract';

/** A cell of a card. The first one is the card's title, and has the button that shows the others. */
@Component({
  selector: 'core-report-builder-report-column',
  template: `
    <div class="cell">
      @if (columnIndex() || showFirstTitle()) {
        <small>{{ header() }}</small>
      }
      <div class="value">
        @if (isString(column())) {
          <core-format-text [text]="$any(column())" />
        } @else {
          {{ column() }}
        }
      </div>
    </div>
    @if (isExpandable()) {
      <button
        type="button"
        [attr.aria-expanded]="isExpanded()"
        [attr.aria-label]="(isExpanded() ? 'core.hidecolumns' : 'core.showcolumns') | translate"
      >
        <ion-icon name="fas-chevron-down" aria-hidden="true" />
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--space-2);
      overflow-wrap: anywhere;
    }
    .cell {
      flex: 1;
      min-width: 0;
    }
    small {
      color: var(--text-quiet);
    }
    :host(.title) .value {
      font-size: var(--text-lead);
      font-weight: var(--weight-strong);
      line-height: var(--line-height-title);
    }
    button {
      display: grid;
      flex: none;
      place-items: center;
      width: var(--target);
      height: var(--target);
      border: 0;
      background: none;
      color: var(--accent-text);
      cursor: pointer;
    }
    ion-icon {
      transition: transform 0.2s var(--easing);
    }
    [aria-expanded='true'] ion-icon {
      transform: rotate(180deg);
    }
  `,
  imports: [CoreFormatTextComponent, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.title]': '!columnIndex()', '(click)': 'toggle($event)' },
})
export class CoreReportBuilderReportColumnComponent {
  readonly header = input('');
  readonly column = input<CoreReportBuilderCell>('');
  /** Its place in the row, from 0. */
  readonly columnIndex = input(0);
  readonly showFirstTitle = input(false);
  /** Whether it has the button, since not all cells of the row show. */
  readonly isExpandable = input(false);
  readonly isExpanded = input(false);
  /** Somebody wants to see all cells of the row, or fewer again. */
  readonly toggled = output();

  protected readonly isString = CoreReportBuilder.isString;

  protected toggle(event: Event): void {
    // Links in the text lead somewhere else.
    if (!event.defaultPrevented) {
      this.toggled.emit();
    }
  }
}

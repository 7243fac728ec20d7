import { booleanAttribute, ChangeDetectionStrategy, Component, Input } from '@angular/core';

import { CoreFormatTextComponent } from '../format-text/format-text';

/** What a tooltip in a text of the site says, inside a popover. */
@Component({
  selector: 'core-bs-tooltip',
  template: `
    @if (html) {
      <core-format-text [text]="content" [filter]="false" />
    } @else {
      <p dir="auto">{{ content }}</p>
    }
  `,
  styles: `
    :host {
      display: block;
      padding: var(--space-3) var(--space-4);
      overflow-wrap: anywhere;
    }
  `,
  imports: [CoreFormatTextComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreBSTooltipComponent {
  // The kit sets these fields itself, so they can't be signals.
  @Input() content = '';
  /** Whether the content is markup. */
  @Input({ transform: booleanAttribute }) html = false;
}

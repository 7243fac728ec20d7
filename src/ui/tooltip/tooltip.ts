import { booleanAttribute, ChangeDetectionStrategy, Component, Input } from '@angular/core';

import { CoreSanitizer } from '@/services/text/sanitizer';

/** What a tooltip in a text of the site says, inside a popover. */
@Component({
  selector: 'core-bs-tooltip',
  template: `
    @if (html) {
      <div [innerHTML]="safeContent"></div>
    } @else {
      <p>{{ content }}</p>
    }
  `,
  styles: `
    :host {
      display: block;
      padding: var(--space-3) var(--space-4);
      overflow-wrap: anywhere;
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreBSTooltipComponent {
  // The kit sets these fields itself, so they can't be signals.
  @Input() content = '';
  /** Whether the content is markup. */
  @Input({ transform: booleanAttribute }) html = false;

  protected get safeContent() {
    return CoreSanitizer.toSafeHtml(this.content);
  }
}

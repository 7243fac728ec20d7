import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';

/** How lists show a file: it opens at a tap, and what else one can do with it stands at its end. */
@Component({
  selector: 'core-file-row',
  template: `
    <button type="button" class="open" [disabled]="disabled()" (click)="open.emit($event)">
      <!-- Texts of the site may bring styles for all pictures around. -->
      <img [src]="icon()" alt="" width="32" height="32" style="width: 32px; height: 32px" />
      <span class="about">
        <span class="name">{{ name() }}</span>
        @if (details().length) {
          <span class="details">{{ details().join(' · ') }}</span>
        }
      </span>
    </button>
    <ng-content />
    @if (awaitsButton()) {
      <span class="awaited"></span>
    }
  `,
  styleUrl: './file-row.scss',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class FileRowComponent {
  readonly name = input.required<string>();
  readonly icon = input.required<string>();
  /** Size, date and the like. */
  readonly details = input<string[]>([]);
  /** Whether there is nothing to open. */
  readonly disabled = input(false, { transform: booleanAttribute });
  /** Whether one more button may come. The name leaves room for it, and so doesn't wrap anew. */
  readonly awaitsButton = input(false);

  readonly open = output<Event>();
}

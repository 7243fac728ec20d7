import { ChangeDetectionStrategy, Component } from '@angular/core';

import { CoreCollapsibleItemDirective } from '@/ui/collapsible-item/collapsible-item';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { COURSE_PAGE, PASTED_TEXT, SHORT_TEXTS } from './texts-content';

/** Texts as teachers write and paste them. */
@Component({
  selector: 'gallery-texts',
  template: `
    <core-format-text
      class="reading-width"
      [text]="page"
      (afterRender)="renderings = renderings + 1"
    />
    <p id="renderings" class="text-quiet">Shown {{ renderings }} time(s)</p>
    <h2>Pasted from elsewhere</h2>
    <core-format-text class="reading-width" [text]="pasted" />
    <h2>Collapsed</h2>
    <core-format-text id="collapsed" class="reading-width" [text]="page" [collapsible-item]="96" />
    <h2>Names and notes</h2>
    <ul>
      @for (text of short; track text) {
        <li><core-format-text [text]="text" [adaptImg]="false" highlight="energi" /></li>
        <li><core-format-text [text]="text" clean singleLine /> <small>without markup</small></li>
      }
    </ul>
  `,
  styles: 'h2 { margin-block: var(--space-12) var(--space-4) } li { margin-block: var(--space-2) }',
  imports: [CoreCollapsibleItemDirective, CoreFormatTextComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryTextsComponent {
  readonly page = COURSE_PAGE;
  readonly pasted = PASTED_TEXT;
  readonly short = SHORT_TEXTS;
  renderings = 0;
}

import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  OnChanges,
} from '@angular/core';

import { prefixCSS } from './prefix-css';

/** A style sheet for one part of the page: `<core-style [css]="database.csstemplate" prefix=".entry-5" />`. */
@Component({
  selector: 'core-style',
  template: '',
  styles: ':host { display: none }',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreStyleComponent implements OnChanges {
  readonly css = input<string | null>('');
  /** A selector of the elements in which the rules apply. Without one they apply everywhere. */
  readonly prefix = input<string | null>('');

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnChanges(): void {
    const sheet = document.createElement('style');
    sheet.textContent = prefixCSS(this.css() ?? '', this.prefix() ?? '');
    this.element.replaceChildren(sheet);
  }
}

import {
  booleanAttribute,
  Directive,
  ElementRef,
  inject,
  input,
  OnChanges,
  OnInit,
  output,
} from '@angular/core';

import { CoreDom } from '@/services/util/dom';

/** Makes any element a button: `<img (ariaButtonClick)="open()">`. A tap, Enter and Space activate it. */
@Directive({ selector: '[ariaButtonClick]' })
export class CoreAriaButtonClickDirective implements OnInit, OnChanges {
  /** Takes the element out of the keyboard's way, and back. */
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly ariaButtonClick = output<Event>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit(): void {
    CoreDom.initializeClickableElementA11y(this.element, (event) =>
      this.ariaButtonClick.emit(event),
    );
    this.updateTabIndex();
  }

  ngOnChanges(): void {
    this.updateTabIndex();
  }

  private updateTabIndex(): void {
    const [from, to] = this.disabled() ? ['0', '-1'] : ['-1', '0'];
    if (this.element.getAttribute('tabindex') === from) {
      this.element.setAttribute('tabindex', to);
    }
  }
}

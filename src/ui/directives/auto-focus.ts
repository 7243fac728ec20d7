import { AfterViewInit, Directive, ElementRef, inject, input } from '@angular/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreDom } from '@/services/util/dom';
import { CoreWait } from '@/services/util/wait';
import { onByDefault } from '../flag-input';

/** The page's own movement has ended by then. */
const SETTLE_MS = 540;

/** Puts the focus on a field once the screen has settled, unless somebody writes in another one by then. */
@Directive({ selector: '[core-auto-focus]' })
export class CoreAutoFocusDirective implements AfterViewInit {
  readonly autoFocus = input(true, { alias: 'core-auto-focus', transform: onByDefault });

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  async ngAfterViewInit(): Promise<void> {
    if (this.autoFocus()) {
      await CoreDom.waitToBeInDOM(this.element);
      await CoreWait.wait(SETTLE_MS);
      if (!document.activeElement?.matches('input, textarea')) {
        await CoreDomUtils.focusElement(this.element);
      }
    }
  }
}

import { Directive, ElementRef, inject, OnDestroy, OnInit } from '@angular/core';

import { InnerPages } from './inner-pages';

/**
 * For an outlet inside a page: tells the inner page when the outer page comes or goes. Alone, an outlet tells its pages
 * only of its own changes.
 */
@Directive({ selector: 'ion-router-outlet[coreInnerOutlet]' })
export class CoreInnerOutlet implements OnInit, OnDestroy {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private pages?: InnerPages;

  ngOnInit(): void {
    this.pages = new InnerPages(this.element, () =>
      this.element.querySelector(':scope > .ion-page:not(.ion-page-hidden)'),
    );
  }

  ngOnDestroy(): void {
    this.pages?.stop();
  }

  /** Tells the page shown in this outlet that it enters, though it was there: it may find other parameters. */
  enterAgain(): void {
    this.pages?.enter();
  }
}

import { Directive, ElementRef, inject, OnInit } from '@angular/core';

import { Translate } from '@/services/lang/translate';

/** Gives a search bar the icons of the search box, and names its parts for screen readers; the kit does so in English only. */
@Directive({
  selector: 'ion-searchbar',
  host: { 'search-icon': 'fas-magnifying-glass', 'clear-icon': 'fas-delete-left' },
})
export class CoreSearchbarNamesDirective implements OnInit {
  private readonly element = inject<ElementRef<HTMLIonSearchbarElement>>(ElementRef).nativeElement;

  async ngOnInit(): Promise<void> {
    const field = await this.element.getInputElement();
    field.setAttribute('aria-label', field.placeholder);
    this.element
      .querySelector('.searchbar-clear-button')
      ?.setAttribute('aria-label', Translate.instant('core.clearsearch'));
  }
}

import { Directive, ElementRef, inject, OnDestroy, OnInit } from '@angular/core';

const PAGE_EVENTS = ['ionViewWillEnter', 'ionViewDidEnter', 'ionViewWillLeave', 'ionViewDidLeave'];

/**
 * For an outlet inside a page: tells the inner page when the outer page comes or goes. Alone, an outlet tells its pages
 * only of its own changes.
 */
@Directive({ selector: 'ion-router-outlet[coreInnerOutlet]' })
export class CoreInnerOutlet implements OnInit, OnDestroy {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  private outerPage?: Element | null;
  /** The first time, the inner page enters by itself. */
  private wasOuterPageLeft = false;

  ngOnInit(): void {
    this.outerPage = this.element.parentElement?.closest('ion-router-outlet > *');
    PAGE_EVENTS.forEach((name) => this.outerPage?.addEventListener(name, this.forward));
  }

  ngOnDestroy(): void {
    PAGE_EVENTS.forEach((name) => this.outerPage?.removeEventListener(name, this.forward));
  }

  /** Tells the page shown in this outlet that it enters, though it was there: it may find other parameters. */
  enterAgain(): void {
    this.send('ionViewWillEnter');
    this.send('ionViewDidEnter');
  }

  private readonly forward = ({ type }: Event) => {
    this.wasOuterPageLeft ||= type === 'ionViewWillLeave';
    if (this.wasOuterPageLeft) {
      this.send(type);
    }
  };

  private send(type: string): void {
    this.element
      .querySelector(':scope > .ion-page:not(.ion-page-hidden)')
      ?.dispatchEvent(new CustomEvent(type));
  }
}

import {
  afterNextRender,
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  OnDestroy,
  signal,
} from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';

// While another page is still coming in, the next one has no class yet.
const PAGES = 'ion-router-outlet > *, .ion-page, core-tab';

/**
 * Shows its buttons in the header of the page, or of the page around it when it has none of its own:
 * `<core-navbar-buttons slot="end">`. There they are only while their page is the one shown.
 */
@Component({
  selector: 'core-navbar-buttons',
  template: '<ion-buttons><ng-content /></ion-buttons>',
  styles: ':host { display: flex }',
  imports: [IonButtons],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreNavBarButtonsComponent implements OnDestroy {
  /** At which side of the header. */
  readonly slot = input<'start' | 'end'>('end');
  /** Puts them before the buttons that are there. */
  readonly prepend = input(false, { transform: booleanAttribute });

  /** The header in which they are now. */
  readonly header = signal<Element | undefined>(undefined);

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly listeners = new AbortController();

  constructor() {
    afterNextRender(() => this.findHeader());
  }

  ngOnDestroy(): void {
    this.listeners.abort();
    this.hide();
  }

  private findHeader(): void {
    const page = this.element.closest(PAGES);
    let owner = page;
    while (owner && !owner.querySelector(':scope > ion-header > ion-toolbar')) {
      owner = owner.parentElement!.closest(PAGES);
    }
    const toolbar = owner?.querySelector(':scope > ion-header > ion-toolbar');
    if (!toolbar) {
      return;
    }

    this.showIn(toolbar);
    if (owner !== page) {
      const { signal } = this.listeners;
      page!.addEventListener('ionViewWillEnter', () => this.showIn(toolbar), { signal });
      page!.addEventListener('ionViewWillLeave', () => this.hide(), { signal });
    }
  }

  private showIn(toolbar: Element): void {
    const slot = this.slot();
    this.element.slot = slot;
    const first = this.prepend() ? toolbar.querySelector(`:scope > [slot="${slot}"]`) : null;
    if (first !== this.element) {
      toolbar.insertBefore(this.element, first);
    }
    this.header.set(toolbar);
  }

  private hide(): void {
    this.element.remove();
    this.header.set(undefined);
  }
}

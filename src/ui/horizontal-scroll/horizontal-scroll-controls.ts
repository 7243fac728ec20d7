import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  input,
  OnDestroy,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { UiZone } from '@/platform/ui-zone';

/** How much of the visible width one tap moves: something seen before stays in sight. */
const STEP = 0.8;

/** Arrows that move a row of cards sideways, for people with a mouse. Shows nothing while the whole row is in sight. */
@Component({
  selector: 'core-horizontal-scroll-controls',
  template: `
    @if (canScroll) {
      <ion-button
        fill="clear"
        [attr.aria-label]="'core.previous' | translate"
        [disabled]="isAtStart"
        (click)="scroll(-1)"
      >
        <ion-icon slot="icon-only" name="fas-chevron-left" aria-hidden="true" />
      </ion-button>
      <ion-button
        fill="clear"
        [attr.aria-label]="'core.next' | translate"
        [disabled]="isAtEnd"
        (click)="scroll(1)"
      >
        <ion-icon slot="icon-only" name="fas-chevron-right" aria-hidden="true" />
      </ion-button>
    }
  `,
  styles: `
    :host {
      display: inline-flex;
      flex: none;
    }
  `,
  imports: [IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreHorizontalScrollControlsComponent implements OnDestroy {
  /** The id of the element that scrolls. */
  readonly ariaControls = input.required<string>({ alias: 'aria-controls' });

  protected canScroll = false;
  protected isAtStart = true;
  protected isAtEnd = false;

  private readonly resizes = new ResizeObserver(() =>
    UiZone.run(() => this.updateScrollPosition()),
  );

  constructor() {
    afterNextRender(() => this.watch());
  }

  ngOnDestroy(): void {
    this.resizes.disconnect();
  }

  /** For the page, when the row has scrolled or got other contents. */
  updateScrollPosition(): void {
    const { row } = this;
    if (row) {
      // Negative in a text that runs from right to left. Browsers round the three numbers differently.
      const position = Math.abs(row.scrollLeft);
      const length = row.scrollWidth - row.clientWidth;
      this.canScroll = length > 1;
      this.isAtStart = position <= 1;
      this.isAtEnd = position >= length - 1;
    }
  }

  protected scroll(direction: 1 | -1): void {
    const { row } = this;
    if (row) {
      const sign = getComputedStyle(row).direction === 'rtl' ? -direction : direction;
      row.scrollBy({ left: sign * row.clientWidth * STEP, behavior: 'smooth' });
    }
  }

  private get row(): HTMLElement | null {
    return document.getElementById(this.ariaControls());
  }

  private watch(): void {
    const { row } = this;
    if (row) {
      row.addEventListener('scroll', () => this.updateScrollPosition(), { passive: true });
      [row, ...row.children].forEach((element) => this.resizes.observe(element));
    }
  }
}

import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
} from '@angular/core';

export interface CoreToast {
  text: string;
  buttons: { text: string; press(): void }[];
  cssClass?: string;
  anchor?: HTMLElement | null;
}

/** All toasts that are shown, the newest at the bottom. It stays in the page, as screen readers want it. */
@Component({
  selector: 'core-toasts',
  template: `
    @for (toast of toasts; track toast) {
      <div class="toast" [class]="toast.cssClass">
        <p>{{ toast.text }}</p>
        @if (toast.buttons.length) {
          <div class="buttons">
            @for (button of toast.buttons; track button) {
              <button type="button" (click)="button.press()">{{ button.text }}</button>
            }
          </div>
        }
      </div>
    }
  `,
  styleUrl: './toasts.scss',
  host: { role: 'status', popover: 'manual' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreToastsComponent implements AfterViewInit {
  toasts: CoreToast[] = [];

  private readonly element: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngAfterViewInit(): void {
    this.element.showPopover();
  }

  add(toast: CoreToast): void {
    this.toasts = [...this.toasts, toast];
    const anchorTop = toast.anchor?.getBoundingClientRect().top;
    this.element.style.bottom = anchorTop === undefined ? '' : `${innerHeight - anchorTop}px`;

    // Whatever was opened last lies on top.
    this.element.hidePopover();
    this.element.showPopover();
  }

  remove(toast: CoreToast): void {
    this.toasts = this.toasts.filter((other) => other !== toast);
  }

  /** Whether somebody is about to read or use a toast. */
  isInUse(): boolean {
    return this.element.matches(':hover, :focus-within');
  }
}

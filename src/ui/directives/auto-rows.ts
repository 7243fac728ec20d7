import {
  AfterViewInit,
  Directive,
  ElementRef,
  inject,
  input,
  OnChanges,
  output,
} from '@angular/core';

import { CoreWait } from '@/services/util/wait';

/** Fields take a moment to get their width, and to show that they were emptied. */
const SETTLE_MS = 300;

/** Makes a text area as tall as its text: `<ion-textarea [core-auto-rows]="message" [(ngModel)]="message">`. */
@Directive({ selector: 'textarea[core-auto-rows], ion-textarea[core-auto-rows]' })
export class CoreAutoRowsDirective implements AfterViewInit, OnChanges {
  readonly value = input<string | null | undefined>(undefined, { alias: 'core-auto-rows' });
  /** Fires when the height has changed. */
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onResize = output<void>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private height = 0;

  async ngAfterViewInit(): Promise<void> {
    await this.resizeLater();
  }

  async ngOnChanges(): Promise<void> {
    this.resize();
    if (this.value() === '') {
      await this.resizeLater();
    }
  }

  private async resizeLater(): Promise<void> {
    await CoreWait.wait(SETTLE_MS);
    if (this.element.isConnected) {
      this.resize();
    }
  }

  private resize(): void {
    const area = this.element.matches('textarea')
      ? this.element
      : this.element.querySelector('textarea');
    if (!area) {
      return;
    }
    area.style.height = '1px';
    const height = area.scrollHeight;
    area.style.height = `${height}px`;

    if (height !== this.height) {
      this.height = height;
      this.onResize.emit();
    }
  }
}

import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  ViewChild,
} from '@angular/core';

import { CoreCanceledError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { closeDialog, openDialog } from './dialog-layer';

/** Keeps people from doing anything else while something is under way. */
@Component({
  selector: 'core-loading-overlay',
  template: `
    <dialog
      #dialog
      aria-busy="true"
      tabindex="-1"
      autofocus
      [attr.aria-label]="text"
      (keydown.escape)="refuse($event)"
      (cancel)="refuse($event)"
    >
      <span class="spinner"></span>
      <p>{{ text }}</p>
      @if (giveUp) {
        <button type="button" (click)="giveUp()">{{ cancelText }}</button>
      }
    </dialog>
  `,
  styleUrl: './loading.scss',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoadingOverlayComponent implements AfterViewInit {
  @ViewChild('dialog') dialog!: ElementRef<HTMLDialogElement>;

  text = '';
  protected readonly cancelText = Translate.instant('core.cancel');
  /** What Escape and the back button do, and for phones without either, a button that comes when it takes long. */
  giveUp?: () => void;

  ngAfterViewInit(): void {
    openDialog(this.dialog.nativeElement);
  }

  async dismiss(): Promise<void> {
    closeDialog(this.dialog.nativeElement);
  }

  async cancelable<Result>(operation: () => Promise<Result>): Promise<Result> {
    const { promise: givenUp, reject } = Promise.withResolvers<never>();
    const former = this.giveUp;
    this.giveUp = () => reject(new CoreCanceledError());
    try {
      return await Promise.race([operation(), givenUp]);
    } finally {
      this.giveUp = former;
    }
  }

  /** Most of what is under way can't be stopped. What lies below stays as it is. */
  refuse(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    this.giveUp?.();
  }
}

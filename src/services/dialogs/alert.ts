import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  OnInit,
  ViewChild,
  ViewEncapsulation,
} from '@angular/core';
import { SafeHtml } from '@angular/platform-browser';

import { CoreSanitizer } from '@/services/text/sanitizer';
import { closeDialog, openDialog } from './dialog-layer';
import { CoreDomUtils } from './dom-utils';

export interface CoreAlertButton {
  text: string;
  /** "cancel" gives up, as Escape does. "destructive" warns by its colour. */
  role?: 'cancel' | 'confirm' | 'destructive';
  cssClass?: string;
  /**
   * Gets the answer of the inputs: the values of the ticked boxes, the value of the choice, or the text; nothing
   * without inputs. A dialog with a text stays open until the handler has ended, and when it fails, so that the text isn't lost.
   */
  handler?: (answer: unknown) => unknown;
}

export interface CoreAlertInput {
  type: 'checkbox' | 'radio' | 'textarea' | 'text' | 'password' | 'email' | 'number' | 'url';
  name?: string;
  label?: string;
  placeholder?: string;
  checked?: boolean;
  value?: unknown;
}

export interface CoreAlertOptions {
  header?: string;
  /** May hold markup. */
  message?: string;
  /** The last one is what most people will want. */
  buttons: CoreAlertButton[];
  /** Boxes, choices of which one is taken, or one text field. */
  inputs?: CoreAlertInput[];
  /** Whether it may open while people type: the focus then goes to the dialog itself, so that no key presses a button. */
  comesUnasked?: boolean;
  cssClass?: string;
}

/** A dialog that is shown. */
export interface CoreAlertHandle {
  /** For those who show more inside the dialog. */
  readonly element: HTMLElement;
  /** Closes the dialog without an answer. */
  dismiss(): Promise<void>;
  /** Resolves when the dialog closes. */
  onWillDismiss(): Promise<void>;
  /** Resolves when the dialog has closed. */
  onDidDismiss(): Promise<void>;
}

let lastId = 0;

/** A dialog with a message, maybe a question, and its buttons. */
@Component({
  selector: 'core-alert',
  templateUrl: './alert.html',
  styleUrl: './alert.scss',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreAlertComponent implements CoreAlertHandle, OnInit, AfterViewInit {
  @ViewChild('dialog') dialog!: ElementRef<HTMLDialogElement>;

  options!: CoreAlertOptions;

  readonly element: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly id = `core-alert-${++lastId}`;
  message?: SafeHtml;
  choices: CoreAlertInput[] = [];
  /** The field for a text, if the dialog asks for one. */
  field?: CoreAlertInput;
  text = '';
  isWorking = false;

  private isAnswered = false;
  private finish!: () => void;
  private readonly closed = new Promise<void>((resolve) => (this.finish = resolve));

  ngOnInit(): void {
    const { message, inputs = [] } = this.options;
    this.message = message && CoreSanitizer.toSafeHtml(message);
    this.choices = inputs.filter(isChoice).map((input) => ({ ...input }));
    this.field = inputs.find((input) => !isChoice(input));
    this.text = this.initialText;
  }

  ngAfterViewInit(): void {
    const dialog = this.dialog.nativeElement;
    openDialog(dialog);
    if (this.options.comesUnasked) {
      dialog.focus();
    }
    if (!this.field) {
      // Low windows can't show all of it. People read from the beginning, not from the button that has the focus.
      dialog.scrollTop = 0;
    }
    const message = dialog.querySelector<HTMLElement>('.core-alert-message');
    if (message && message.scrollHeight > message.clientHeight) {
      // The keyboard must be able to scroll it.
      message.tabIndex = 0;
    }
    // The navigator wants to know whether a page asked before it was left.
    this.element.dispatchEvent(new CustomEvent('coreAlertShown', { bubbles: true }));
  }

  async dismiss(): Promise<void> {
    this.isAnswered = true;
    closeDialog(this.dialog.nativeElement);
    await this.closed;
  }

  onWillDismiss(): Promise<void> {
    return this.closed;
  }

  onDidDismiss(): Promise<void> {
    return this.closed;
  }

  choose(choice: CoreAlertInput): void {
    if (choice.type === 'radio') {
      this.choices.forEach((other) => (other.checked = false));
    }
    choice.checked = !choice.checked;
  }

  async press(button: CoreAlertButton): Promise<void> {
    if (this.isAnswered || this.isWorking) {
      return;
    }

    const staysOpen = this.field && button.role !== 'cancel';
    if (!staysOpen) {
      void this.dismiss();
    }
    this.isWorking = true;
    try {
      await button.handler?.(this.answer);
      if (staysOpen) {
        void this.dismiss();
      }
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
    this.isWorking = false;
  }

  /** For Escape, the phone's back button and a tap beside the dialog. None of them takes away what somebody wrote. */
  giveUp(event: Event): void {
    event.preventDefault();
    if (this.cancelButton && this.text === this.initialText) {
      void this.press(this.cancelButton);
    }
  }

  onClick(event: Event): void {
    if (event.target === this.dialog.nativeElement) {
      this.giveUp(event);
    }
  }

  onEscape(event: Event): void {
    // Else the kit closes what lies below.
    event.stopPropagation();
    this.giveUp(event);
  }

  onClose(): void {
    if (!this.isAnswered) {
      // The browser closes a dialog in the end, whatever one does.
      this.isAnswered = true;
      void this.cancelButton?.handler?.(undefined);
    }
    this.finish();
  }

  private get cancelButton(): CoreAlertButton | undefined {
    const { buttons } = this.options;

    return buttons.length === 1 ? buttons[0] : buttons.find(({ role }) => role === 'cancel');
  }

  private get initialText(): string {
    return String(this.field?.value ?? '');
  }

  private get answer(): unknown {
    const values = this.choices.filter(({ checked }) => checked).map(({ value }) => value);

    if (this.field) {
      return this.text;
    }
    return this.choices[0]?.type === 'checkbox' ? values : values[0];
  }
}

const isChoice = ({ type }: CoreAlertInput) => type === 'checkbox' || type === 'radio';

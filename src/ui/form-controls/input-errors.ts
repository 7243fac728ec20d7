import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  OnChanges,
  OnInit,
} from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';

import { Translate } from '@/services/lang/translate';

/** Lang keys by the names of errors. The one of "pattern" may depend on the pattern that was required. */
export type CoreInputErrorMessages = Record<string, string | Record<string, string> | undefined>;

/** In the order in which they are told: a field shows one error at a time. */
const DEFAULT_MESSAGES: CoreInputErrorMessages = {
  required: 'core.required',
  email: 'core.login.invalidemail',
  date: 'core.login.invaliddate',
  datetime: 'core.login.invaliddate',
  datetimelocal: 'core.login.invaliddate',
  time: 'core.login.invalidtime',
  url: 'core.login.invalidurl',
  max: 'core.invalidmax',
  min: 'core.invalidmin',
};

/** Says under a field what is wrong with it, once somebody has changed it. */
@Component({
  selector: 'core-input-errors',
  template: `
    @if (message; as text) {
      <div class="core-input-error" [attr.aria-live]="errorText() === text ? 'assertive' : null">
        <ion-icon name="fas-circle-exclamation" aria-hidden="true" />
        <span>{{ text }}</span>
      </div>
    }
  `,
  styleUrl: './input-errors.scss',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { role: 'alert', '[class.has-errors]': '!!message' },
})
export class CoreInputErrorsComponent implements OnInit, OnChanges {
  readonly control = input<AbstractControl | null>();
  readonly errorMessages = input<CoreInputErrorMessages>();
  /** An error that the site found. Shown as it is. */
  readonly errorText = input<string | null>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private messages: CoreInputErrorMessages = {};

  ngOnChanges(): void {
    this.messages = { ...DEFAULT_MESSAGES, ...this.errorMessages() };
    this.messages['requiredTrue'] = this.messages['required'];
  }

  /** In an item, the parts of a field stand beside each other: the error belongs below them. */
  ngOnInit(): void {
    const item = this.element.parentElement;
    if (!item?.matches('ion-item')) {
      item?.closest('ion-item')?.classList.add('has-core-input-errors');
      return;
    }
    item.classList.add('has-core-input-errors');
    const wrapper = document.createElement('div');
    wrapper.className = 'core-input-errors-wrapper';
    wrapper.append(...Array.from(item.children).filter((child) => !child.slot));
    item.append(wrapper);
  }

  protected get message(): string | undefined {
    return this.findControlMessage() ?? (this.errorText() || undefined);
  }

  private findControlMessage(): string | undefined {
    const control = this.control();
    if (!control?.dirty || !control.errors) {
      return undefined;
    }

    for (const [name, message] of Object.entries(this.messages)) {
      const error = control.errors[name];
      const langKey =
        typeof message === 'object' ? message[String(error?.requiredPattern)] : message;
      if (error && langKey) {
        return Translate.instant(langKey, { $a: error.max ?? error.min });
      }
    }

    return undefined;
  }
}

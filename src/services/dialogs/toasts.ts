import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { UiZone } from '@/platform/ui-zone';
import { CoreConstants } from '@/services/constants';
import { Translate } from '@/services/lang/translate';
import { CoreDialogLayer } from './dialog-layer';
import { CoreToast, CoreToastsComponent } from './toasts-component';

/** The longest text that people read while a short toast is there. */
const SHORT_TEXT = 30;
const CHECK_AGAIN = 1000;

/** How long a toast stays; the configuration gives the times. */
export enum ToastDuration {
  SHORT = 'short',
  LONG = 'long',
  /** Until somebody closes it. */
  STICKY = 'sticky',
}

export interface CoreToastButton {
  text: string;
  handler?: () => unknown;
}

export interface CoreToastOptions {
  /** A text, or with `translateMessage` its key. */
  message: string;
  translateMessage?: boolean;
  /** Also in milliseconds. Without one, it depends on how much there is to read. */
  duration?: ToastDuration | number;
  position?: 'bottom';
  /** The id of an element above which the toast stands. */
  positionAnchor?: string;
  /** Each closes the toast. */
  buttons?: (string | CoreToastButton)[];
  /** "core-danger-toast" for a warning. */
  cssClass?: string;
}

export interface CoreToastHandle {
  dismiss(): Promise<void>;
}

/** Short notices that ask for nothing. */
@Injectable({ providedIn: 'root' })
export class CoreToastsService {
  private component?: CoreToastsComponent;
  private announced?: Promise<CoreToastHandle>;

  /** Makes room for toasts. Screen readers only say what comes into an element that is there. */
  prepare(): CoreToastsComponent {
    return (this.component ??= CoreDialogLayer.add(CoreToastsComponent));
  }

  /** Shows a toast. It closes by itself, by its buttons, or by what this answers. */
  async show(options: CoreToastOptions): Promise<CoreToastHandle> {
    const { message, translateMessage, positionAnchor, buttons = [], cssClass } = options;
    const component = this.prepare();
    const text = translateMessage ? Translate.instant(message) : message;
    const close = () => UiZone.run(() => component.remove(toast));

    const toast: CoreToast = {
      text,
      cssClass,
      anchor: positionAnchor ? document.getElementById(positionAnchor) : undefined,
      buttons: buttons.map((button) => ({
        text: typeof button === 'string' ? button : button.text,
        press: () => {
          close();
          void (typeof button !== 'string' && button.handler?.());
        },
      })),
    };
    UiZone.run(() => {
      // The same twice, as after two taps, is still one notice.
      component.toasts = component.toasts.filter((other) => other.text !== text);
      component.add(toast);
    });
    this.closeAfter(this.timeOf(options.duration, text), component, close);

    return { dismiss: async () => close() };
  }

  /** Tells those who can't see it what was done, by the key of its text. The newest takes the place of the one before. */
  async announce(key: string): Promise<void> {
    const former = this.announced;
    this.announced = this.show({ message: key, translateMessage: true, cssClass: 'sr-only' });
    await (await former)?.dismiss();
  }

  private timeOf(duration: CoreToastOptions['duration'], text: string): number {
    if (typeof duration === 'number') {
      return duration;
    }
    const fitting = text.length > SHORT_TEXT ? ToastDuration.LONG : ToastDuration.SHORT;

    return CoreConstants.CONFIG.toastDurations[duration ?? fitting];
  }

  /** Nobody's toast goes from under the finger or the keyboard's focus. */
  private closeAfter(
    milliseconds: number,
    component: CoreToastsComponent,
    close: () => void,
  ): void {
    if (milliseconds) {
      setTimeout(
        () => (component.isInUse() ? this.closeAfter(CHECK_AGAIN, component, close) : close()),
        milliseconds,
      );
    }
  }
}

export const CoreToasts = makeSingleton(CoreToastsService);

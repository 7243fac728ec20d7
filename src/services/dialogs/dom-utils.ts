import { Injectable } from '@angular/core';

import { whyLoadAgain } from '@/platform/newer-app';
import { makeSingleton } from '@/platform/singleton';
import { hasUnsavedInput } from '@/platform/unsaved-input';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreCanceledError, type CoreErrorDebug, CoreSilentError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreErrand } from '@/services/util/errand';
import { CoreUtils } from '@/services/util/utils';
import type { CoreAlertButton, CoreAlertHandle, CoreAlertInput, CoreAlertOptions } from './alert';
import { CoreDialogLayer } from './dialog-layer';
import { questionAboutDownload } from './download-question';
import { CoreLoadings } from './loadings';

/** A failure that is explained at length, or from which there are several ways on. */
export interface CoreErrorDialog {
  title?: string;
  /** May hold markup. */
  body: string;
  buttons?: CoreAlertButton[];
}

/** Messages, questions and failures, shown in dialogs; and a few helpers for elements. Messages may hold markup. */
@Injectable({ providedIn: 'root' })
export class CoreDomUtilsProvider {
  private showsDebugDetails = false;
  /** The failures that are shown, by their message. */
  private readonly shownErrors = new Map<string, Promise<CoreAlertHandle>>();

  constructor() {
    // Also for failures that screens tell in their place.
    CoreErrorHelper.onPartMissing = () => void this.offerToLoadAgain();
  }

  /** Part of the start: reads whether error dialogs show details. */
  async initialize(): Promise<void> {
    this.setDebugDisplay(!!(await CoreConfig.getAtStart(CoreConstants.SETTINGS_DEBUG_DISPLAY, 0)));
  }

  // Failures

  /**
   * Shows why something failed: the error's own message, else the default (a text, or with `needsTranslate` its key).
   * Answers nothing, and shows nothing, when the user gave up, or when a screen opens for what the site wants first.
   */
  async showErrorModalDefault(
    error: unknown,
    defaultMessage: string,
    needsTranslate = false,
  ): Promise<CoreAlertHandle | undefined> {
    const fallback = needsTranslate ? Translate.instant(defaultMessage) : defaultMessage;
    if (this.isQuiet(error) || isDealtWith(error)) {
      return undefined;
    }
    if (CoreErrorHelper.isPartMissing(error)) {
      return (
        (await this.offerToLoadAgain()) ?? this.showError(Translate.instant('core.partmissing'))
      );
    }

    return this.showError(this.getErrorMessage(error) ?? fallback, debugOf(error));
  }

  /**
   * Shows an error, or a text (with `needsTranslate` its key), in the same way. A `CoreErrorDialog` shows what it says,
   * with ways out of its own.
   */
  async showErrorModal(
    error: unknown,
    needsTranslate = false,
    /** The key of what to say when the error has no text. */
    failureText = 'core.error',
  ): Promise<CoreAlertHandle | undefined> {
    if (isErrorDialog(error)) {
      const { title = Translate.instant('core.error'), body, buttons } = error;

      return this.show({
        header: title,
        message: body,
        buttons: buttons?.length ? buttons : [{ text: Translate.instant('core.ok') }],
      });
    }

    return needsTranslate && typeof error === 'string'
      ? this.showError(Translate.instant(error))
      : this.showErrorModalDefault(error, failureText, true);
  }

  /** The text that an error dialog would show, for those who show it in the page. */
  getErrorMessage(error: unknown): string | undefined {
    return this.isQuiet(error) ? undefined : CoreErrorHelper.getErrorMessageFromError(error);
  }

  /** Whether the user gave up, so that nothing needs to be said. */
  isCanceledError(error: unknown): boolean {
    return error instanceof CoreCanceledError;
  }

  /** Whether error dialogs show details for people who help. */
  setDebugDisplay(isOn: boolean): void {
    this.showsDebugDetails = isOn;
  }

  // Messages

  /** Shows a message with one button. */
  async showAlert(
    header: string | undefined,
    message: string,
    buttonText = Translate.instant('core.ok'),
    autoCloseMs?: number,
  ): Promise<CoreAlertHandle> {
    const alert = await this.show({ header, message, buttons: [{ text: buttonText }] });
    if (autoCloseMs) {
      setTimeout(() => void alert.dismiss(), autoCloseMs);
    }

    return alert;
  }

  /** The same with the keys of the texts. */
  showAlertTranslated(headerKey: string | undefined, messageKey: string): Promise<CoreAlertHandle> {
    return this.showAlert(headerKey && Translate.instant(headerKey), Translate.instant(messageKey));
  }

  /** Shows a message with buttons of your own. */
  showAlertWithOptions(options: CoreAlertOptions): Promise<CoreAlertHandle> {
    return this.show(options);
  }

  /** Tells that another app is needed, and leads to it where its address is known. */
  async showDownloadAppNoticeModal(message: string, storeUrl?: string): Promise<void> {
    const open = () => CoreUtils.openInBrowser(storeUrl!, { showBrowserWarning: false });
    await this.show({
      message,
      buttons: [
        { text: Translate.instant('core.close'), role: 'cancel' },
        ...(storeUrl ? [{ text: Translate.instant('core.getapp'), handler: open }] : []),
      ],
    });
  }

  // Questions. They fail with a `CoreCanceledError` when the answer is no.

  /**
   * Asks whether to go on. With boxes among the `inputs`, it answers the values of the ticked ones; with choices, the
   * value of the chosen one; without any, nothing.
   */
  showConfirm<Answer = unknown>(
    message: string,
    header?: string,
    okText = Translate.instant('core.ok'),
    cancelText = Translate.instant('core.cancel'),
    options: { inputs?: CoreAlertInput[]; isDestructive?: boolean } = {},
  ): Promise<Answer> {
    const { inputs, isDestructive } = options;

    return new Promise((resolve, reject) =>
      this.show({
        header,
        message,
        inputs,
        buttons: [
          { text: cancelText, role: 'cancel', handler: () => reject(new CoreCanceledError()) },
          {
            text: okText,
            role: isDestructive ? 'destructive' : undefined,
            handler: (answer) => resolve(answer as Answer),
          },
        ],
      }).catch(reject),
    );
  }

  /** Asks whether to delete something. The key's text says what. */
  async showDeleteConfirm(
    langKey = 'core.confirmdelete',
    params?: Record<string, unknown>,
  ): Promise<void> {
    await this.showConfirm(
      Translate.instant(langKey, params),
      undefined,
      Translate.instant('core.delete'),
      undefined,
      { isDestructive: true },
    );
  }

  /** Asks whether to leave something unsaved. Fails when the person rather stays. */
  async showLeaveConfirm(langKey = 'core.confirmcanceledit'): Promise<void> {
    await this.showConfirm(
      Translate.instant(langKey),
      undefined,
      Translate.instant('core.leave'),
      undefined,
      { isDestructive: true },
    );
  }

  /** Asks whether to go on although something unsaved is lost. Fails when the person rather keeps it. */
  async showLossConfirm(): Promise<void> {
    await this.showConfirm(
      Translate.instant('core.confirmloss'),
      undefined,
      Translate.instant('core.continue'),
      undefined,
      { isDestructive: true },
    );
  }

  /** Asks for a text, or with the type "checkbox" whether a box is ticked. */
  async showPrompt(
    message: string,
    header: string | undefined,
    placeholderOrLabel: string,
    type: 'checkbox',
    options?: { okText?: string; cancelText?: string },
  ): Promise<boolean>;
  async showPrompt(
    message: string,
    header?: string,
    placeholderOrLabel?: string,
    type?: Exclude<CoreAlertInput['type'], 'checkbox' | 'radio'>,
    options?: { okText?: string; cancelText?: string },
  ): Promise<string>;
  async showPrompt(
    message: string,
    header?: string,
    placeholderOrLabel?: string,
    type: CoreAlertInput['type'] = 'text',
    options: { okText?: string; cancelText?: string } = {},
  ): Promise<string | boolean> {
    const isBox = type === 'checkbox';
    const input = isBox
      ? { type, label: placeholderOrLabel, value: true }
      : { type, placeholder: placeholderOrLabel };
    const answer = await this.showConfirm<string | true[]>(
      message,
      header,
      options.okText,
      options.cancelText,
      { inputs: [input] },
    );

    return isBox ? answer.length > 0 : (answer as string);
  }

  /**
   * Asks for a longer text. Answers nothing when the user gave up. The handler of a button gets the text; while it
   * works, and when it fails, the text stays.
   */
  showTextareaPrompt(
    header: string,
    message: string,
    buttons: CoreAlertButton[],
    placeholder?: string,
  ): Promise<string | undefined> {
    return new Promise((resolve, reject) =>
      this.show({
        header,
        message,
        inputs: [{ type: 'textarea', placeholder }],
        buttons: buttons.map((button) => ({
          ...button,
          handler: async (text) => {
            await button.handler?.(text);
            resolve(button.role === 'cancel' ? undefined : (text as string));
          },
        })),
      }).catch(reject),
    );
  }

  /** Asks before a download that is large for the present connection. `total` is false when the size is only a part. */
  async confirmDownloadSize(download: { size: number; total: boolean }): Promise<void> {
    const question = questionAboutDownload(download);
    if (question) {
      await this.showConfirm(question, undefined, Translate.instant('core.download'));
    }
  }

  // Work that people wait for

  /** Runs the operation below a loading overlay. A failure is shown, with that text when it has none, and answers nothing. */
  async showOperationModals<Result>(
    message: string,
    needsTranslate: boolean,
    operation: () => Promise<Result>,
    failureText?: string,
  ): Promise<Result | undefined> {
    const loading = await CoreLoadings.show(message, needsTranslate);
    try {
      return await operation();
    } catch (error) {
      void this.showErrorModal(error, false, failureText);
      return undefined;
    } finally {
      await loading.dismiss();
    }
  }

  /** The same for what leads people on, such as a link. They can give it up while they wait: see `CoreErrand`. */
  async leadOn(operation: () => Promise<unknown>): Promise<void> {
    // All that fails outside is that people give it up.
    await CoreUtils.ignoreErrors(
      CoreErrand.run(() => this.showOperationModals('core.loading', true, operation)),
    );
  }

  // Elements

  /** A size for a style: numbers are pixels, and an empty value gives an empty text. */
  formatPixelsSize(size: string | number | null | undefined): string {
    const text = String(size ?? '').trim();

    return text && !isNaN(Number(text)) ? `${text}px` : text;
  }

  /** Gives an element the keyboard's focus, also one of the kit. */
  async focusElement(element: HTMLElement & { setFocus?: () => Promise<void> }): Promise<void> {
    if (element.setFocus) {
      await element.setFocus();
    } else {
      const inner = element.shadowRoot?.querySelector<HTMLElement>('button, a, input');
      (inner ?? element).focus();
    }
  }

  /** Resolves when all pictures inside the element have loaded, or can't be had. */
  async waitForImages(element: Element): Promise<void> {
    const pictures = [...element.querySelectorAll('img')].filter(({ complete }) => !complete);

    await Promise.all(
      pictures.map((picture) => {
        // Else one outside the view would never come.
        picture.loading = 'eager';
        return new Promise((resolve) => {
          picture.addEventListener('load', resolve);
          picture.addEventListener('error', resolve);
        });
      }),
    );
  }

  /** The markup without the elements that match. */
  removeElementFromHtml(html: string, selector: string): string {
    const { body } = new DOMParser().parseFromString(html, 'text/html');
    body.querySelectorAll(selector).forEach((element) => element.remove());

    return body.innerHTML;
  }

  private isQuiet(error: unknown): boolean {
    return (
      this.isCanceledError(error) ||
      error instanceof CoreSilentError ||
      !!CoreErrand.current?.isGivenUp
    );
  }

  /** For when this page can't get a part of the app any more. Shows nothing when it may only try again. */
  private async offerToLoadAgain(): Promise<CoreAlertHandle | undefined> {
    const reason = await whyLoadAgain();
    if (!reason) {
      return undefined;
    }
    const text = reason === 'updated' ? 'core.appupdated' : 'core.partfailed';
    return this.showError(Translate.instant(text), undefined, [
      { text: Translate.instant('core.cancel'), role: 'cancel' },
      // The browser asks first where something isn't saved yet.
      { text: Translate.instant('core.continue'), handler: () => location.reload() },
    ]);
  }

  private showError(
    message: string,
    debug?: CoreErrorDebug,
    buttons: CoreAlertButton[] = [{ text: Translate.instant('core.ok') }],
  ): Promise<CoreAlertHandle> {
    const alert = this.shownErrors.get(message) ?? this.openError({ message, buttons }, debug);
    this.shownErrors.set(message, alert);

    return alert;
  }

  private async openError(
    { message, buttons }: CoreAlertOptions & { message: string },
    debug?: CoreErrorDebug,
  ): Promise<CoreAlertHandle> {
    try {
      const alert = await this.show({ message, buttons });
      void alert.onDidDismiss().then(() => this.shownErrors.delete(message));
      if (debug && this.showsDebugDetails) {
        const { CoreErrorAccordion } = await import('./error-accordion');
        const details = document.createElement('div');
        alert.element.querySelector('.core-alert-message')!.append(details);
        CoreErrorAccordion.render(details, debug.code, debug.details);
      }

      return alert;
    } catch (error) {
      this.shownErrors.delete(message);
      throw error;
    }
  }

  /** The dialog's code loads right after the first screen. */
  private async show(options: CoreAlertOptions): Promise<CoreAlertHandle> {
    // Somebody who taps twice is asked once.
    window.addEventListener('click', swallow, true);
    try {
      const { CoreAlertComponent } = await import('./alert');

      return CoreDialogLayer.add(CoreAlertComponent, { options });
    } finally {
      window.removeEventListener('click', swallow, true);
    }
  }
}

function swallow(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** The site wants something first, such as a new password, and its screen waits for no unsaved input. */
const isDealtWith = (error: unknown) => !hasUnsavedInput() && CoreErrorHelper.isDealtWith(error);

const isErrorDialog = (error: unknown): error is CoreErrorDialog =>
  typeof (error as CoreErrorDialog | undefined)?.body === 'string';

const debugOf = (error: unknown) => (error as { debug?: CoreErrorDebug } | undefined)?.debug;

export const CoreDomUtils = makeSingleton(CoreDomUtilsProvider);

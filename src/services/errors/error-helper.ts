import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { Translate } from '@/services/lang/translate';
import { CoreError } from './errors';

/** How browsers say that a part of the app couldn't be loaded, or that the web server has answered with the app's page. */
const PART_NOT_LOADED =
  /dynamically imported module|importing a module script failed|not a valid javascript mime type/i;

/** Reads and completes the messages of errors, whatever threw them. */
@Injectable({ providedIn: 'root' })
export class CoreErrorHelperService {
  /** Whether a screen opens for the failure, so that no dialog is needed. Those who open such screens know. */
  isDealtWith: (error: unknown) => boolean = () => false;

  /** Runs when people are about to read that a part of the app is missing. Those who can offer a way out know. */
  onPartMissing: () => void = () => {};

  /** The error's own message, or nothing when it has none. */
  getErrorMessageFromError(error: unknown): string | undefined {
    const message = typeof error === 'string' ? error : (error as Error | undefined)?.message;

    if (typeof message !== 'string' || !message.trim()) {
      return undefined;
    }
    if (this.isPartMissing(error)) {
      this.onPartMissing();
      return Translate.instant('core.partmissing');
    }
    return message;
  }

  /** Whether a part of the app couldn't be loaded. That happens only while not all of it is stored for work offline. */
  isPartMissing(error: unknown): boolean {
    return PART_NOT_LOADED.test(String((error as Error | undefined)?.message ?? error));
  }

  /** The same error with the markup at the end of its message. */
  addTextToError<Failure>(error: Failure, html: string): Failure | CoreError {
    const message = (this.getErrorMessageFromError(error) ?? '') + html;

    if (error instanceof Error && !(error instanceof DOMException)) {
      error.message = message;
      return error;
    }
    // Texts, and the browser's own errors, can't be changed.
    return new CoreError(message);
  }
}

export const CoreErrorHelper = makeSingleton(CoreErrorHelperService);

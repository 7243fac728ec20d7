import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreError } from './errors';

/** Reads and completes the messages of errors, whatever threw them. */
@Injectable({ providedIn: 'root' })
export class CoreErrorHelperService {
  /** The error's own message, or nothing when it has none. */
  getErrorMessageFromError(error: unknown): string | undefined {
    const message = typeof error === 'string' ? error : (error as Error | undefined)?.message;

    return typeof message === 'string' && message.trim() ? message : undefined;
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

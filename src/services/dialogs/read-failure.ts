import { signal } from '@angular/core';

import { Translate } from '../lang/translate';
import { CoreOvertakenError } from '../util/latest';
import { CoreDomUtils } from './dom-utils';

/**
 * Tells once that something couldn't be read: in its place, or in a dialog when people already see something there. For
 * screens that read by themselves; `pageContent` needs none.
 *
 *     @if (failure.reason(); as reason) { <core-load-error [message]="reason" (tryAgain)="load()" /> }
 */
export class CoreReadFailure {
  private readonly message = signal<string | undefined>(undefined);

  /** Why there is nothing to show. */
  readonly reason = this.message.asReadonly();

  /** `failureText` is the key of what people read when an error has no text of its own. */
  constructor(private readonly failureText = 'core.errorloadingcontent') {}

  tell(error: unknown, { hasContent = false } = {}): void {
    if (hasContent) {
      void CoreDomUtils.showErrorModalDefault(error, this.failureText, true);
    } else if (!(error instanceof CoreOvertakenError)) {
      this.message.set(CoreDomUtils.getErrorMessage(error) ?? Translate.instant(this.failureText));
    }
  }

  clear(): void {
    this.message.set(undefined);
  }
}

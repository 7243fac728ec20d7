import { ElementRef, inject, signal } from '@angular/core';

import { Translate } from '../lang/translate';
import { CoreNavigator } from '../navigation/navigator';
import { CoreOvertakenError } from '../util/latest';
import { CoreDomUtils } from './dom-utils';

/**
 * Tells once that something couldn't be read: in its place, or in a dialog when people already see something there. For
 * screens that read by themselves; `pageContent` needs none. Make it while the component is made.
 *
 *     @if (failure.reason(); as reason) { <core-load-error [message]="reason" (tryAgain)="load()" /> }
 */
export class CoreReadFailure {
  private readonly message = signal<string | undefined>(undefined);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** Why there is nothing to show. */
  readonly reason = this.message.asReadonly();

  /** `failureText` is the key of what people read when an error has no text of its own. */
  constructor(private readonly failureText = 'core.errorloadingcontent') {}

  tell(error: unknown, { hasContent = false } = {}): void {
    if (hasContent) {
      void tellReaders(this.element, error, this.failureText);
    } else if (!(error instanceof CoreOvertakenError)) {
      this.message.set(CoreDomUtils.getErrorMessage(error) ?? Translate.instant(this.failureText));
    }
  }

  clear(): void {
    this.message.set(undefined);
  }
}

/** Says in a dialog why something shown couldn't be read anew. Whoever has gone elsewhere meanwhile doesn't wait for it. */
export async function tellReaders(
  element: Element,
  error: unknown,
  failureText?: string,
): Promise<void> {
  if (await CoreNavigator.isInSight(element)) {
    await CoreDomUtils.showErrorModal(error, false, failureText);
  }
}

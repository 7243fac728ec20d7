import { ErrorHandler, Injectable } from '@angular/core';

import { CoreLogger } from '@/services/util/logger';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreErrorHelper } from './error-helper';
import { CoreErrorLogStore } from './error-log';
import { CoreCanceledError, CoreSilentError } from './errors';

/** Takes every error that nobody caught. */
@Injectable()
export class CoreErrorHandler implements ErrorHandler {
  private readonly logger = CoreLogger.getInstance('CoreErrorHandler');

  handleError(error: unknown): void {
    // A promise that failed without a listener arrives wrapped.
    const cause = (error as { rejection?: unknown } | null)?.rejection ?? error;
    if (cause instanceof CoreCanceledError || cause instanceof CoreSilentError) {
      return;
    }
    this.logger.error('Nobody caught this error', cause);
    CoreErrorLogStore.addError(cause);
    if (CoreErrorHelper.isPartMissing(cause)) {
      // Somebody has tapped on something, and waits.
      CoreDomUtils.showErrorModal(cause).catch(() => undefined);
    }
  }
}

import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { Translate } from '@/services/lang/translate';
import { CoreErrand } from '@/services/util/errand';
import { CoreDialogLayer } from './dialog-layer';
import { CoreLoadingOverlayComponent } from './loading';

export interface CoreLoadingHandle {
  /** Takes the overlay away. A second call does nothing. */
  dismiss(): Promise<void>;
  /**
   * Runs an operation that people may give up, with Escape or the back button. It then fails with a `CoreCanceledError`
   * at once, and its result is lost: let it only ask, and change nothing.
   */
  cancelable<Result>(operation: () => Promise<Result>): Promise<Result>;
}

/** Blocks the screen while something is under way. Dismiss what `show` answers in a `finally`. */
@Injectable({ providedIn: 'root' })
export class CoreLoadingsService {
  /** Shows what is under way: a text, or with `needsTranslate` its key. */
  async show(text?: string, needsTranslate = false): Promise<CoreLoadingHandle> {
    const errand = CoreErrand.current;
    const loading = CoreDialogLayer.add(CoreLoadingOverlayComponent, {
      text: text && !needsTranslate ? text : Translate.instant(text || 'core.loading'),
      giveUp: errand && (() => errand.giveUp()),
    });
    errand?.whenGivenUp(() => void loading.dismiss());

    return loading;
  }

  /** Runs what leads people on, such as to a file. They can give it up while they wait: see `CoreErrand`. */
  showErrand<Result>(operation: () => Promise<Result>): Promise<Result> {
    return CoreErrand.run(async () => {
      const loading = await this.show();
      try {
        return await operation();
      } finally {
        await loading.dismiss();
      }
    });
  }
}

export const CoreLoadings = makeSingleton(CoreLoadingsService);

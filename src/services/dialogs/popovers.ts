import { Injectable, Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { Translate } from '@/services/lang/translate';
import { PageOverlays } from './page-overlays';
import { UiPopovers } from './ui-overlays';

export interface CorePopoverOptions {
  component: Type<unknown>;
  /** The component's inputs. */
  componentProps?: Record<string, unknown>;
  /** The tap at whose place the popover opens. */
  event?: Event;
  cssClass?: string;
}

export interface CorePopoverHandle {
  dismiss(): Promise<unknown>;
}

/** Opens components in small windows beside what was tapped, such as menus. */
@Injectable({ providedIn: 'root' })
export class CorePopoversService {
  /** Answers the value with which the component closed itself through `UiPopovers`; nothing when it was closed otherwise. */
  async open<Result>(
    options: CorePopoverOptions & {
      /** Answer only when nothing is left of the popover on the screen. */
      waitForDismissCompleted?: boolean;
    },
  ): Promise<Result | undefined> {
    const popover = await PageOverlays.openOnce(options.component, () => this.present(options));
    const closed = await (options.waitForDismissCompleted
      ? popover?.onDidDismiss<Result>()
      : popover?.onWillDismiss<Result>());

    return closed?.data;
  }

  /** The same for those who don't wait for a value. Answers once the popover is shown. */
  openWithoutResult(options: CorePopoverOptions): Promise<CorePopoverHandle> {
    return this.present(options);
  }

  private async present(options: CorePopoverOptions): Promise<HTMLIonPopoverElement> {
    const { component, componentProps, event, cssClass } = options;
    const popover = await UiPopovers.create({
      component,
      componentProps,
      event,
      cssClass,
      htmlAttributes: { role: 'dialog', 'aria-label': Translate.instant('core.options') },
    });
    await PageOverlays.present(popover);

    return popover;
  }
}

export const CorePopovers = makeSingleton(CorePopoversService);

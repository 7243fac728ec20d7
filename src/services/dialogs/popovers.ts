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
  /** What screen readers call it, when it isn't a menu. */
  label?: string;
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
    const shown = await PageOverlays.openOnce(options.component, async () => {
      const popover = await createPopover(options);
      // A quick choice may close it in the moment in which it is there.
      const closed = options.waitForDismissCompleted
        ? popover.onDidDismiss<Result>()
        : popover.onWillDismiss<Result>();
      await PageOverlays.present(popover);

      return { closed };
    });

    return (await shown?.closed)?.data;
  }

  /** The same for those who don't wait for a value. Answers once the popover is shown. */
  async openWithoutResult(options: CorePopoverOptions): Promise<CorePopoverHandle> {
    const popover = await createPopover(options);
    await PageOverlays.present(popover);

    return popover;
  }
}

export const CorePopovers = makeSingleton(CorePopoversService);

function createPopover({
  component,
  componentProps,
  event,
  cssClass,
  label,
}: CorePopoverOptions): Promise<HTMLIonPopoverElement> {
  return UiPopovers.create({
    component,
    componentProps,
    event,
    cssClass,
    htmlAttributes: { role: 'dialog', 'aria-label': label || Translate.instant('core.options') },
  });
}

import { inject } from '@angular/core';
import { NavigationStart, Router } from '@angular/router';

import { CoreNativePlugins } from '@/platform/native-plugins';
import { CorePlatform } from '@/platform/platform';
import { CoreScreen, CoreScreenOrientation } from '@/platform/screen';
import { type CoreEventObserver, CoreEvents } from '@/services/events/events';

const BODY_CLASS = 'core-iframe-fullscreen';

/** Lets an element cover the app. `change` is called when the device is turned, and when another page opens. */
export class FullScreen {
  private readonly navigations = inject(Router).events.subscribe((event) => {
    if (event instanceof NavigationStart) {
      this.change(false);
    }
  });
  private rotations?: CoreEventObserver;

  constructor(
    private readonly element: HTMLElement,
    private readonly change: (isOn: boolean) => void,
  ) {}

  set(isOn: boolean): void {
    document.body.classList.toggle(BODY_CLASS, isOn);
    const statusBar = CoreNativePlugins.plugin('statusBar');
    if (isOn) {
      statusBar?.hide();
      // In the browser's layer above the page: moving the element there instead would load the frame anew.
      this.element.popover = 'manual';
      this.element.showPopover();
    } else {
      statusBar?.show();
      this.element.popover = null;
    }
  }

  /** Follows the device from now on, while the element's page is the one shown. Nobody turns a desktop. */
  followOrientation(isOn: boolean): void {
    this.rotations?.off();
    if (isOn && CorePlatform.isMobile()) {
      this.rotations = CoreEvents.on(CoreEvents.ORIENTATION_CHANGE, ({ orientation }) => {
        if (this.element.closest('.ion-page:not(.ion-page-hidden)')) {
          this.change(orientation === CoreScreenOrientation.LANDSCAPE);
        }
      });
      // The element is in the page by then.
      setTimeout(() => CoreScreen.isLandscape && this.element.isConnected && this.change(true));
    }
  }

  destroy(): void {
    this.change(false);
    this.navigations.unsubscribe();
    this.rotations?.off();
  }
}

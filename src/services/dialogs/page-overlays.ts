import { inject, Injectable, type Type } from '@angular/core';
import { NavigationEnd, NavigationStart, Router } from '@angular/router';

import { CorePlatform } from '@/platform/platform';
import { makeSingleton } from '@/platform/singleton';
import { CoreNavigationHistory } from '@/services/navigation/history';
import { pathOf } from '@/services/navigation/paths';
import { CoreErrand } from '@/services/util/errand';
import { findTopDialog, setAside } from './dialog-layer';

type Overlay =
  HTMLIonModalElement | HTMLIonPopoverElement | HTMLIonActionSheetElement | HTMLIonAlertElement;

/** What tells of the back button where it wouldn't navigate; browsers on phones have it, the compiler doesn't know of it. */
interface CloseWatcher {
  onclose: (() => void) | null;
  destroy(): void;
}

const LOADING_DIALOGS = 'core-loading-overlay dialog';

/**
 * Modals and popovers belong to the page on which they were opened: they close when another one opens. The back button
 * closes the one on top, and leaves the page as it is.
 */
@Injectable({ providedIn: 'root' })
export class PageOverlaysProvider {
  private readonly router = inject(Router);
  private readonly history = inject(CoreNavigationHistory);

  /** The overlays that are open, each with the path of its page; none for one that stays on all pages. */
  private readonly open = new Map<Overlay, string | undefined>();
  /** What tells each of them of the back button. */
  private readonly watchers = new Map<Overlay, CloseWatcher>();
  /** The components that are about to appear. */
  private readonly opening = new Set<Type<unknown>>();

  constructor() {
    this.router.events.subscribe((event) => {
      if (event instanceof NavigationStart) {
        this.takeBackButton();
      } else if (event instanceof NavigationEnd) {
        this.closeForeign(pathOf(event.urlAfterRedirects));
      }
    });
    // Browsers take it for the back button as well. The kit has heard it already: two things would close, or ask.
    const ignoreEscape = (event: KeyboardEvent) =>
      event.key === 'Escape' && this.watchers.size && event.preventDefault();
    document.addEventListener('keydown', ignoreEscape, { capture: true });
  }

  /** Has a component appear. Does nothing while it is about to, since somebody has tapped twice, and for what they gave up. */
  async openOnce<Shown>(
    component: Type<unknown>,
    open: () => Promise<Shown>,
  ): Promise<Shown | undefined> {
    if (this.opening.has(component) || CoreErrand.current?.isGivenUp) {
      return undefined;
    }
    this.opening.add(component);

    return open().finally(() => this.opening.delete(component));
  }

  /** Shows the overlay. One that `stays` belongs to no page. */
  async present(overlay: Overlay, stays = false): Promise<void> {
    // A page may open something while the navigation to it is still under way.
    const navigation = this.router.currentNavigation();
    const url = (navigation?.finalUrl ?? this.router.url).toString();
    this.note(overlay, stays ? undefined : pathOf(url));

    // Nobody could reach it below "Loading", which may wait for the answer.
    const signs = [...document.querySelectorAll<HTMLDialogElement>(LOADING_DIALOGS)].map(setAside);
    void overlay.onDidDismiss().then(() => {
      this.showPage();
      signs.forEach((bringBack) => bringBack());
    });
    try {
      await overlay.present();
    } catch (error) {
      // A component that failed to start would leave its backdrop over the screen.
      this.forget(overlay);
      signs.forEach((bringBack) => bringBack());
      overlay.remove();
      throw error;
    }
  }

  /** For what the kit shows by itself, such as the choices of a field. They stay when an item opens beside its list. */
  follow(overlay: Overlay): void {
    if (!this.open.has(overlay)) {
      this.note(overlay);
    }
  }

  private note(overlay: Overlay, path?: string): void {
    this.open.set(overlay, path);
    void overlay.onWillDismiss().then(() => this.forget(overlay));
    this.watchBackButton(overlay);
  }

  private forget(overlay: Overlay): void {
    this.open.delete(overlay);
    this.watchers.get(overlay)?.destroy();
    this.watchers.delete(overlay);
  }

  /** When two overlays close at once, the kit leaves the page hidden from screen readers. */
  private showPage(): void {
    if (!this.open.size) {
      document.querySelector('ion-router-outlet')?.removeAttribute('aria-hidden');
      document.body.classList.remove('backdrop-no-scroll');
    }
  }

  /**
   * On the first screen, and on the first one after a reload, the back button of phones would lead out of the app, without
   * a navigation that could be stopped.
   */
  private watchBackButton(overlay: Overlay): void {
    const { CloseWatcher } = window as { CloseWatcher?: new () => CloseWatcher };
    if (!CloseWatcher || !CorePlatform.isMobile()) {
      return;
    }
    const watcher = new CloseWatcher();
    // It tells once, and somebody may want to stay.
    watcher.onclose = () =>
      void overlay
        .dismiss(undefined, 'backdrop')
        .then(() => this.open.has(overlay) && this.watchBackButton(overlay));
    this.watchers.set(overlay, watcher);
  }

  private takeBackButton(): void {
    const top = [...this.open.keys()].at(-1);
    if (top && !findTopDialog() && this.history.isBackButton()) {
      this.router.currentNavigation()?.abort();
      void top.dismiss(undefined, 'backdrop');
    }
  }

  private closeForeign(path: string): void {
    for (const [overlay, ownPath] of this.open) {
      if (ownPath !== undefined && ownPath !== path) {
        void overlay.dismiss(undefined, 'navigation');
      }
    }
  }
}

export const PageOverlays = makeSingleton(PageOverlaysProvider);

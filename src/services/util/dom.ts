import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreEventObserver } from '@/services/events/events';
import { debounce } from './timing';
import { CoreWait } from './wait';

/** An element that never gets into the page isn't waited for any longer. */
const LONGEST_WAIT = 10_000;

/** What people see though it has no text. */
const VISIBLE_ELEMENTS =
  'img, picture, svg, canvas, video, audio, iframe, object, embed, math, input, select, textarea, hr';

/** Helpers for elements of a page. */
@Injectable({ providedIn: 'root' })
export class CoreDomProvider {
  /** Makes any element a button: it can be focused, and a click, Enter and Space call back. */
  initializeClickableElementA11y(
    element: HTMLElement,
    callback: (event: MouseEvent | KeyboardEvent) => void,
  ): void {
    element.addEventListener('click', callback);
    if (element.matches('a[href], button, input, ion-button, ion-item[button]')) {
      // These are buttons already.
      return;
    }
    element.tabIndex = 0;
    if (!element.hasAttribute('role')) {
      element.setAttribute('role', 'button');
    }

    element.addEventListener('keydown', (event) => {
      if (event.target !== element || ![' ', 'Enter'].includes(event.key)) {
        return;
      }
      // Else the page scrolls.
      event.preventDefault();
      if (event.key === 'Enter' && !event.repeat) {
        callback(event);
      }
    });
    element.addEventListener('keyup', (event) => {
      if (event.target === element && event.key === ' ') {
        callback(event);
      }
    });
  }

  /** Scrolls the element, or the first one in it that matches, to the top of the view. Answers whether there was one. */
  scrollToElement(
    container: HTMLElement,
    selector?: string,
    options: { addYAxis?: number } = {},
  ): boolean {
    const element = selector ? container.querySelector<HTMLElement>(selector) : container;
    if (!element) {
      return false;
    }
    const { scrollMarginTop } = element.style;
    element.style.scrollMarginTop = `${-(options.addYAxis ?? 0)}px`;
    element.scrollIntoView({ block: 'start', inline: 'nearest' });
    element.style.scrollMarginTop = scrollMarginTop;

    return true;
  }

  /**
   * Brings the first field that says what is wrong with it into view, and gives it the focus. Answers whether there was one.
   * Whoever sends a form is led there anyway; this is for other buttons, and for forms that say something else then.
   */
  async scrollToInputError(container: HTMLElement): Promise<boolean> {
    const { showFirstFault } = await import('./first-fault');

    return showFirstFault(container);
  }

  /** Whether an element is scrolled to its bottom, or at most `margin` pixels away from it. */
  scrollIsBottom(element: HTMLElement, margin = 0): boolean {
    // Some screens scroll by parts of a pixel.
    return element.scrollHeight - element.scrollTop - element.clientHeight <= margin + 1;
  }

  /** Whether markup shows nothing: no text, picture, player or field. */
  htmlIsBlank(html: string | null | undefined): boolean {
    const { body } = new DOMParser().parseFromString(html ?? '', 'text/html');
    body.querySelectorAll('script, style').forEach((element) => element.remove());

    return !body.textContent.trim() && !body.querySelector(VISIBLE_ELEMENTS);
  }

  /** Resolves once the element is in the page. */
  waitToBeInDOM(element: Element): Promise<void> {
    return CoreWait.waitFor(() => element.isConnected, { timeout: LONGEST_WAIT });
  }

  /** Calls back each time the window has got another size. */
  onWindowResize(callback: () => void): CoreEventObserver {
    const listeners = new AbortController();
    const tell = debounce(() => !listeners.signal.aborted && callback(), 50);
    window.addEventListener('resize', tell, { signal: listeners.signal });

    return { off: () => listeners.abort() };
  }
}

export const CoreDom = makeSingleton(CoreDomProvider);

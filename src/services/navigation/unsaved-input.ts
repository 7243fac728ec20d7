import { inject, Injectable } from '@angular/core';
import { ChildrenOutletContexts, NavigationEnd, Router } from '@angular/router';

import { hasUnsavedInput, holdUnsavedInput } from '@/platform/unsaved-input';
import { outletOf, shownOutlets } from './framework';
import { hasLeaveQuestion } from './leave-questions';

/**
 * Notices when somebody writes on a page that asks before it is left. Until that page is left, the browser asks before
 * it closes or reloads the window, and no update of the app reloads it.
 */
@Injectable({ providedIn: 'root' })
export class CoreUnsavedInput {
  private readonly contexts = inject(ChildrenOutletContexts);

  /** The page on which was written. */
  private page?: HTMLElement;
  private release?: () => void;

  constructor() {
    document.addEventListener('input', (event) => this.note(event.target as Element), true);
    window.addEventListener('beforeunload', (event) => {
      if (hasUnsavedInput()) {
        event.preventDefault();
      }
    });
    inject(Router).events.subscribe((event) => {
      if (event instanceof NavigationEnd && !this.findPage((page) => page === this.page)) {
        this.page = undefined;
        this.release?.();
      }
    });
  }

  private note(field: Element): void {
    if (field.closest('[data-own-input]')) {
      // It knows by itself when there is something to save.
      return;
    }
    const page = this.page ? undefined : this.findPage((element) => element.contains(field));
    if (page) {
      this.page = page;
      this.release = holdUnsavedInput();
    }
  }

  /** Among the pages shown that ask before they are left. */
  private findPage(test: (page: HTMLElement) => boolean): HTMLElement | undefined {
    return shownOutlets(this.contexts)
      .filter(({ route }) => hasLeaveQuestion(route))
      .map((context) => outletOf(context)?.stackCtrl.activeView?.element)
      .find((element) => !!element && test(element));
  }
}

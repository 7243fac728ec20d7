import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';

import { holdUnsavedInput } from '@/platform/unsaved-input';

/** Knows whether somebody has filled something into the view of a plug-in. Make it while its component is made. */
export class TypedInput {
  isThere = false;

  private release?: () => void;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.letGo());
    inject(Router)
      .events.pipe(takeUntilDestroyed())
      .subscribe((event) => event instanceof NavigationEnd && this.letGo());
  }

  note(): void {
    this.isThere = true;
  }

  /** The same for writing: until people go elsewhere, the browser asks before it closes the window, and the app isn't updated. */
  hold(): void {
    this.note();
    this.release ??= holdUnsavedInput();
  }

  /** The view is made anew, as after its form was sent. */
  forget(): void {
    this.isThere = false;
    this.letGo();
  }

  private letGo(): void {
    this.release?.();
    this.release = undefined;
  }
}

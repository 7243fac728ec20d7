import { ApplicationRef, createComponent, inject, Injectable, Type } from '@angular/core';
import { NavigationStart, Router } from '@angular/router';

import { makeSingleton } from '@/platform/singleton';
import { UiZone } from '@/platform/ui-zone';
import { findFocused } from '@/services/navigation/focus-place';
import { CoreNavigationHistory } from '@/services/navigation/history';
import { CoreLeaveQuestions } from '@/services/navigation/leave-questions';

/** For each dialog, what had the keyboard's focus before. */
const openers = new WeakMap<HTMLDialogElement, Element | null>();

/**
 * Shows small components above all screens, in the browser's own layer for dialogs. Their code loads right after the
 * first screen, so that "no connection" can be told without one.
 */
@Injectable({ providedIn: 'root' })
export class CoreDialogLayerProvider {
  private readonly app = inject(ApplicationRef);
  private readonly router = inject(Router);
  private readonly history = inject(CoreNavigationHistory);
  private readonly leaveQuestions = inject(CoreLeaveQuestions);

  constructor() {
    this.router.events.subscribe((event) => {
      const dialog = event instanceof NavigationStart && findTopDialog();
      // Somebody who presses twice still wants to leave: then the question stays.
      if (dialog && this.history.isBackButton() && !this.leaveQuestions.isAsking) {
        this.router.currentNavigation()?.abort();
        // As Escape does. A moment later: else a modal below would take the same press for its own.
        queueMicrotask(() => dialog.dispatchEvent(new Event('cancel', { cancelable: true })));
      }
    });
  }

  /** Makes the component with these values. One that is a dialog goes when that closes. */
  add<Component extends object>(
    component: Type<Component>,
    values?: Partial<Component>,
  ): Component {
    return UiZone.run(() => {
      const { injector: environmentInjector } = this.app;
      const reference = createComponent(component, { environmentInjector });
      const element: HTMLElement = reference.location.nativeElement;
      Object.assign(reference.instance, values);
      this.app.attachView(reference.hostView);
      document.body.append(element);
      reference.changeDetectorRef.detectChanges();
      element.querySelector('dialog')?.addEventListener('close', () => reference.destroy());

      return reference.instance;
    });
  }
}

export const CoreDialogLayer = makeSingleton(CoreDialogLayerProvider);

/** The dialog above all others, below which nothing can be reached. */
export const findTopDialog = () =>
  [...document.querySelectorAll<HTMLDialogElement>('dialog:modal')].at(-1);

/** Opens the dialog. Nothing below it can be reached until it closes. */
export function openDialog(dialog: HTMLDialogElement): void {
  openers.set(dialog, findFocused());
  dialog.showModal();
}

/** Closes the dialog, if it is still open. The keyboard's focus returns to where it was. */
export function closeDialog(dialog: HTMLDialogElement): void {
  if (!dialog.open) {
    return;
  }
  const isShown = dialog.isConnected;
  dialog.close();
  if (isShown) {
    focusOpener(dialog);
  }
}

/** Takes a dialog away for as long as people need what lies below. The answered function brings it back, unless it was closed. */
export function setAside(dialog: HTMLDialogElement): () => void {
  const { parentElement } = dialog;
  dialog.remove();
  focusOpener(dialog);

  return () => {
    if (dialog.open) {
      dialog.open = false;
      parentElement!.append(dialog);
      openDialog(dialog);
    }
  };
}

function focusOpener(dialog: HTMLDialogElement): void {
  let opener = openers.get(dialog);
  while (opener && !opener.isConnected) {
    // It lay in a dialog that has gone too, as when an error was shown above "Sending".
    const lowerDialog = opener.closest('dialog');
    opener = lowerDialog && openers.get(lowerDialog);
  }
  (opener as HTMLElement | null | undefined)?.focus();
}

import { ApplicationRef, createComponent, inject, Injectable, Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { UiZone } from '@/platform/ui-zone';

/** For each dialog, what had the keyboard's focus before. */
const openers = new WeakMap<HTMLDialogElement, Element | null>();

/**
 * Shows small components above all screens, in the browser's own layer for dialogs. Their code loads right after the
 * first screen, so that "no connection" can be told without one.
 */
@Injectable({ providedIn: 'root' })
export class CoreDialogLayerProvider {
  private readonly app = inject(ApplicationRef);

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

/** Opens the dialog. Nothing below it can be reached until it closes. */
export function openDialog(dialog: HTMLDialogElement): void {
  openers.set(dialog, findFocus());
  dialog.showModal();
}

/** Closes the dialog, if it is still open. The keyboard's focus returns to where it was. */
export function closeDialog(dialog: HTMLDialogElement): void {
  if (!dialog.open) {
    return;
  }
  dialog.close();

  let opener = openers.get(dialog);
  while (opener && !opener.isConnected) {
    // It lay in a dialog that has gone too, as when an error was shown above "Sending".
    const lowerDialog = opener.closest('dialog');
    opener = lowerDialog && openers.get(lowerDialog);
  }
  (opener as HTMLElement | null | undefined)?.focus();
}

function findFocus(): Element | null {
  let element = document.activeElement;
  while (element?.shadowRoot?.activeElement) {
    element = element.shadowRoot.activeElement;
  }

  return element;
}

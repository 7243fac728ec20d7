/*
 * Shows the entries of a menu in a popover, lets the keyboard walk through them and acts on the
 * one tapped. The entries come in as a signal, so the list follows the screen, and the popover
 * dismisses itself once that signal is empty. A chosen entry is passed along with the dismissal.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  effect,
  ElementRef,
  inject,
  Input,
  type Signal,
  signal,
} from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreConstants } from '@/services/constants';
import { UiPopovers } from '@/services/dialogs/ui-overlays';
import { CoreLinkDirective } from '../link/link';
import type { CoreContextMenuItemDirective } from './context-menu-item';

/** The open menu of a screen. It closes with the entry that was chosen. */
@Component({
  selector: 'core-context-menu-popover',
  templateUrl: './context-menu-popover.html',
  styleUrl: './context-menu-popover.scss',
  imports: [CoreLinkDirective, IonBadge, IonIcon, IonSpinner, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreContextMenuPopoverComponent {
  /** The screen's own entries, so that they come, change and go here as they do there. */
  @Input() items: Signal<CoreContextMenuItemDirective[]> = signal([]);

  protected readonly busy = CoreConstants.ICON_LOADING;
  private isClosing = false;

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => {
      const focusFirst = () => element.querySelector<HTMLElement>('[role^="menuitem"]')?.focus();
      element.closest('ion-popover')?.addEventListener('ionPopoverDidPresent', focusFirst);
    });
    effect(() => {
      // What it belongs to has left the screen.
      if (!this.items().length) {
        void element.closest('ion-popover')?.dismiss();
      }
    });
  }

  protected itemClicked(item: CoreContextMenuItemDirective): void {
    // Two quick taps are one.
    if (item.iconAction() === this.busy || this.isClosing) {
      return;
    }
    // Flipped before `action` fires, so that its listeners already read the new state.
    if (item.iconAction() === 'toggle') {
      item.toggle.update((isOn) => !isOn);
    }

    // An entry without listeners or a link leaves the menu open. One with `closeOnClick` off can
    // still close it later, through the callback that `action` hands out.
    const doesSomething = item.action.observed || item.href() || item.onClosed.observed;
    if (item.closeOnClick() && doesSomething) {
      void this.close(item);
    }
    item.action.emit(() => void this.close(item));
  }

  /** Arrow keys move along the entries. */
  protected moveFocus(event: KeyboardEvent): void {
    const list = event.currentTarget as HTMLElement;
    const entries = [...list.querySelectorAll<HTMLElement>('[role^="menuitem"]')];
    const index = entries.indexOf(event.target as HTMLElement);
    const target = { ArrowUp: index - 1, ArrowDown: index + 1, Home: 0, End: -1 }[event.key];
    if (target !== undefined) {
      event.preventDefault();
      // The remainder wraps at both ends: with 3 entries, down from index 2 gives 3 % 3 = 0, the
      // first, and up from index 0 gives -1, which `at` counts from the end.
      entries.at(target % entries.length)?.focus();
    }
  }

  private async close(item: CoreContextMenuItemDirective): Promise<void> {
    this.isClosing = true;
    // Stays set when the dismissal resolves to true; with false, the entries react to taps again.
    this.isClosing = await UiPopovers.dismiss(item);
  }
}

import { Injectable, Type } from '@angular/core';
import type { ModalOptions } from '@ionic/angular';

import { makeSingleton } from '@/platform/singleton';
import { holdUnsavedInput } from '@/platform/unsaved-input';
import { Translate } from '@/services/lang/translate';
import { CoreUtils } from '@/services/util/utils';
import { CoreDomUtils } from './dom-utils';
import { PageOverlays } from './page-overlays';
import { slideIn, slideOut } from './side-animation';
import { UiModals } from './ui-overlays';

export interface CoreModalOptions {
  component: Type<unknown>;
  /** The component's inputs. */
  componentProps?: Record<string, unknown>;
  /** The id that the modal's element gets. */
  id?: string;
  /**
   * "core-modal-fullscreen" fills the window, "core-modal-transparent-no-filter" leaves the page visible. A side panel
   * is narrow with "core-modal-lateral-sm", and stands beside the main menu with "core-modal-lateral-start".
   */
  cssClass?: string;
  /** False keeps the modal open when another page opens. */
  closeOnNavigate?: boolean;
}

const LATERAL = 'core-modal-lateral';

/**
 * Opens components above the page. All answer the value with which the component closed itself through `UiModals`,
 * or nothing when it was closed otherwise.
 */
@Injectable({ providedIn: 'root' })
export class CoreModalsProvider {
  /** Opens a modal: the whole screen of a phone, a window on larger ones. */
  openModal<Result>(options: CoreModalOptions): Promise<Result | undefined> {
    return this.open(options);
  }

  /** Opens a panel that slides in from the side, as for filters and tables of contents. */
  openSideModal<Result>(options: CoreModalOptions): Promise<Result | undefined> {
    const cssClass = `${LATERAL} ${options.cssClass ?? ''}`;
    const panelBelow = [...document.querySelectorAll(`ion-modal.${LATERAL}`)].at(-1);

    return this.open(
      { ...options, cssClass },
      { enterAnimation: slideIn, leaveAnimation: slideOut },
      panelBelow,
    );
  }

  /** Opens a sheet as high as its content at the bottom of the screen, for a few actions. */
  openSheet<Result>(
    component: Type<unknown>,
    componentProps?: Record<string, unknown>,
    closeOnNavigate = true,
  ): Promise<Result | undefined> {
    return this.open({ component, componentProps, closeOnNavigate, cssClass: 'core-modal-sheet' });
  }

  private async open<Result>(
    options: CoreModalOptions,
    kitOptions?: Partial<ModalOptions>,
    panelBelow?: Element,
  ): Promise<Result | undefined> {
    const shown = await PageOverlays.openOnce(options.component, async () => {
      const modal = await createModal(options, kitOptions);
      // A quick answer may close it in the moment in which it is there.
      const closed = modal.onWillDismiss<Result>();
      // It takes the place of that one, which comes back afterwards.
      panelBelow?.classList.add('core-modal-covered');
      void closed.then(() => panelBelow?.classList.remove('core-modal-covered'));
      await PageOverlays.present(modal, options.closeOnNavigate === false);
      nameModal(modal);

      return { closed };
    });

    return (await shown?.closed)?.data;
  }
}

export const CoreModals = makeSingleton(CoreModalsProvider);

async function createModal(
  { component, componentProps, id, cssClass }: CoreModalOptions,
  kitOptions?: Partial<ModalOptions>,
): Promise<HTMLIonModalElement> {
  const modal = await UiModals.create({
    component,
    componentProps,
    ...(id && { id }),
    cssClass: cssClass?.split(' ').filter(Boolean),
    ...kitOptions,
  });
  if (!cssClass?.includes(LATERAL)) {
    protectInput(modal);
  }

  return modal;
}

/** Escape, a tap beside the modal and the phone's back button ask before they take away what somebody wrote. */
function protectInput(modal: HTMLIonModalElement): void {
  let release: (() => void) | undefined;
  modal.addEventListener('input', ({ target }) => {
    if (!(target as Element).matches('[type=search]')) {
      release ??= holdUnsavedInput();
    }
  });
  void modal.onDidDismiss().then(() => release?.());
  modal.canDismiss = async (_, role) =>
    role !== 'backdrop' || !release || CoreUtils.promiseWorks(CoreDomUtils.showLossConfirm());
}

/** Screen readers say the title when the modal opens. */
function nameModal(modal: HTMLIonModalElement): void {
  const title = modal.querySelector('ion-title, h1, h2')?.textContent.trim();
  modal.shadowRoot
    ?.querySelector('[role=dialog]')
    ?.setAttribute('aria-label', title || Translate.instant('core.options'));
}

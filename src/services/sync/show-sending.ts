import { CoreNetwork } from '@/platform/network';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreSites } from '@/services/sites/sites';
import type { CoreSendResult } from './offline-send';
import { endsSoon } from './patience';

/**
 * For what a form is sending already: the person sees that it is on its way, that the site refuses it, or that it waits on
 * this device. Answers nothing when it wasn't saved: the form then keeps its content. That it was sent is told to those who can't
 * see the page, or with `sentText` (a key) to everybody.
 */
export async function showSending<Answer>(
  sending: Promise<CoreSendResult<Answer>>,
  sentText?: string,
): Promise<CoreSendResult<Answer> | undefined> {
  // It may fail before the message shows.
  sending.catch(() => undefined);
  const result = await CoreDomUtils.showOperationModals('core.sending', true, () => sending);
  if (result?.state === 'stored') {
    showStored(result.isBeingSent);
  } else if (result && sentText) {
    void CoreToasts.show({ message: sentText, translateMessage: true });
  } else if (result) {
    void CoreToasts.announce('core.sent');
  }

  return result;
}

/** For what waits and somebody wants to have sent now. A slow site doesn't keep the app from them. */
export async function showSyncing(syncing: Promise<unknown>): Promise<void> {
  const ending = syncing.catch((error) => void CoreDomUtils.showErrorModal(error));
  if (!(await CoreDomUtils.showOperationModals('core.sending', true, () => endsSoon(ending)))) {
    showStored(true);
  }
}

/** Says that something is safe on this device, and what it waits for. */
export function showStored(isBeingSent = false): void {
  void CoreToasts.show({ message: storedText(isBeingSent), translateMessage: true });
}

/** The key of that text. */
export function storedText(isBeingSent = false): string {
  if (!CoreNetwork.isOnline()) {
    return 'core.datastoredoffline';
  }
  if (CoreSites.getCurrentSite()?.isLoggedOut() ?? true) {
    return 'core.datastoredsignin';
  }

  return isBeingSent ? 'core.datastoredbeingsent' : 'core.datastorednotreached';
}

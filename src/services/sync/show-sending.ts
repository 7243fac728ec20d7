import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts } from '@/services/dialogs/toasts';
import type { CoreSendResult } from './offline-send';

/**
 * For what a form is sending already: the person sees that it is on its way, that the site refuses it, or that it waits on
 * this device. Answers nothing when it wasn't saved: the form then keeps its content.
 */
export async function showSending<Answer>(
  sending: Promise<CoreSendResult<Answer>>,
): Promise<CoreSendResult<Answer> | undefined> {
  const result = await CoreDomUtils.showOperationModals('core.sending', true, () => sending);
  if (result?.state === 'stored') {
    void CoreToasts.show({ message: 'core.datastoredoffline', translateMessage: true });
  }

  return result;
}

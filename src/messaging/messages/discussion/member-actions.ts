import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import { escapeMarkup } from '@/services/text/typed-text';
import { CoreUtils } from '@/services/util/utils';
import type { AddonMessagesMember } from '../messages.contract';
import { AddonMessages } from '../services/messages';

/*
 * What the user can do with the other one of a conversation. Each asks where that is wise, and shows what goes wrong.
 * Screens follow `MEMBER_INFO_CHANGED_EVENT`.
 */

export async function blockUser(member: AddonMessagesMember, siteId: string): Promise<void> {
  if (member.canmessageevenifblocked) {
    const reason = Translate.instant('addon.messages.cantblockuser', { $a: member.fullname });
    await CoreDomUtils.showErrorModal(reason);
  } else if (await confirm(member, 'addon.messages.blockuserconfirm', 'addon.messages.blockuser')) {
    await send(() => AddonMessages.blockContact(member.id, siteId));
  }
}

export async function unblockUser(member: AddonMessagesMember, siteId: string): Promise<void> {
  if (await confirm(member, 'addon.messages.unblockuserconfirm', 'addon.messages.unblockuser')) {
    await send(() => AddonMessages.unblockContact(member.id, siteId));
  }
}

export async function createContactRequest(
  member: AddonMessagesMember,
  siteId: string,
): Promise<void> {
  if (await confirm(member, 'addon.messages.addcontactconfirm', 'core.add')) {
    await send(() => AddonMessages.createContactRequest(member.id, siteId));
  }
}

export async function removeContact(member: AddonMessagesMember, siteId: string): Promise<void> {
  if (await confirm(member, 'addon.messages.removecontactconfirm', 'core.remove')) {
    await send(() => AddonMessages.removeContact(member.id, siteId));
  }
}

export async function confirmContactRequest(
  { id }: AddonMessagesMember,
  siteId: string,
): Promise<void> {
  await send(() => AddonMessages.confirmContactRequest(id, siteId));
}

export async function declineContactRequest(
  { id }: AddonMessagesMember,
  siteId: string,
): Promise<void> {
  await send(() => AddonMessages.declineContactRequest(id, siteId));
}

async function confirm(
  { fullname }: AddonMessagesMember,
  questionKey: string,
  buttonKey: string,
): Promise<boolean> {
  const message = Translate.instant(questionKey, { $a: escapeMarkup(fullname) });
  const asked = CoreDomUtils.showConfirm(message, undefined, Translate.instant(buttonKey));

  return CoreUtils.promiseWorks(asked);
}

const send = (work: () => Promise<void>) =>
  CoreDomUtils.showOperationModals('core.sending', true, work);

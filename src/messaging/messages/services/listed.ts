import { isNotReached } from '@/services/sites/failures';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import type { AddonMessagesConversation, AddonMessagesMember } from '../messages.contract';

// Under which the answers are stored that list conversations and people.
export const CONVERSATIONS_KEY = 'AddonMessages:conversations';
export const DISCUSSIONS_KEY = 'AddonMessages:discussions';
export const CONTACTS_KEY = 'AddonMessages:contacts';
export const REQUESTS_KEY = 'AddonMessages:requests';
export const conversationKey = (id: number) => `AddonMessages:conversation:${id}`;

/** Reads something. When the site can't be reached, what its lists have told of it before will do. */
export async function readOrFind<Item>(
  reading: Promise<Item>,
  { readingStrategy }: CoreSitesCommonWSOptions,
  find: () => Promise<Item | undefined>,
): Promise<Item> {
  try {
    return await reading;
  } catch (error) {
    const mayFind = isNotReached(error) && readingStrategy !== CoreSitesReadingStrategy.SERVER_ONLY;
    const found = mayFind ? await find() : undefined;
    if (!found) {
      throw error;
    }
    return found;
  }
}

export async function findListedConversation(
  site: CoreSite,
  isMeant: (conversation: AddonMessagesConversation) => boolean,
): Promise<AddonMessagesConversation | undefined> {
  const lists = await site.getStoredAnswers('core_message_get_conversations', CONVERSATIONS_KEY);

  return lists.flatMap(({ conversations }) => conversations).find(isMeant);
}

export async function findListedMember(
  site: CoreSite,
  userId: number,
): Promise<AddonMessagesMember | undefined> {
  const conversation = await findListedConversation(site, ({ userid }) => userid === userId);
  const contacts = await site.getStoredAnswers('core_message_get_contacts', CONTACTS_KEY);
  const requests = await site.getStoredAnswers('core_message_get_contact_requests', REQUESTS_KEY);
  const known = [
    ...(conversation?.members ?? []),
    ...contacts.flatMap((answer) => answer.contacts),
    ...requests.flatMap((answer) => answer.requests),
  ].find(({ id }) => id === userId);
  if (known) {
    return known;
  }

  const lists = await site.getStoredAnswers('core_message_get_discussions', DISCUSSIONS_KEY);
  const person = lists
    .flatMap(({ discussions }) => discussions)
    .find(({ userid }) => userid === userId);

  return (
    person && {
      id: userId,
      fullname: person.fullname,
      profileurl: '',
      profileimageurl: person.profileimageurl,
      profileimageurlsmall: person.profileimageurlsmall,
      isonline: false,
      showonlinestatus: false,
      isblocked: false,
      iscontact: false,
      isdeleted: false,
      canmessage: true,
      canmessageevenifblocked: false,
      requirescontact: false,
    }
  );
}

import type { CoreSite } from '@/services/sites/site';
import { updatePages } from '@/services/sync/update-pages';
import { currentLocale } from '@/services/util/numbers';
import type { AddonMessagesMember } from '../messages.contract';
import type { AddonMessagesMemberChange } from './events';
import { findListedMember } from './listed';

type Member = AddonMessagesMember;

/** Brings all that the site has told of somebody in line with what the user has just done with them. */
export async function updateMember(
  site: CoreSite,
  change: AddonMessagesMemberChange,
): Promise<void> {
  const { userId, userBlocked, userUnblocked, contactRemoved } = change;
  const { contactRequestConfirmed, contactRequestDeclined } = change;
  const isOther = ({ id }: Member) => id !== userId;
  const known = await findListedMember(site, userId);
  const update = (member: Member): Member => ({ ...member, ...afterChange(site, member, change) });
  // People stand in nearly every answer about messages.
  await site.updateRelatedAnswers('core_message_', `"id":${userId}`, (answer) =>
    mapMembers(answer, (member) => (isOther(member) ? member : update(member))),
  );

  if (contactRequestConfirmed || contactRemoved) {
    const isIn = contactRequestConfirmed && known;
    await updatePages(site, 'core_message_get_contacts', {}, 'contacts', ({ contacts }) => ({
      contacts: isIn
        ? sortByName([...contacts.filter(isOther), update(known)])
        : contacts.filter(isOther),
    }));
  }
  if (contactRequestConfirmed || contactRequestDeclined) {
    await updatePages(site, 'core_message_get_contact_requests', {}, 'requests', (list) => {
      const requests = list.requests.filter(isOther);

      return { requests, total: list.total - list.requests.length + requests.length };
    });
  }
  if (known && (userBlocked || userUnblocked)) {
    // Sites without conversations list them by what they are to the user.
    const others = (people: Member[], isIn = false) =>
      isIn ? sortByName([...people.filter(isOther), update(known)]) : people.filter(isOther);
    await site.updateAnswers('core_message_get_all_contacts', {}, (lists) => ({
      ...lists,
      blocked: others(lists.blocked, userBlocked),
      strangers: others(lists.strangers, userUnblocked && !known.iscontact),
    }));
  }
}

/** What is different between the two from then on. */
function afterChange(
  site: CoreSite,
  { canmessage, requirescontact }: Member,
  change: AddonMessagesMemberChange,
): Partial<Member> {
  const { userId, userBlocked, userUnblocked, contactRemoved } = change;
  if (userBlocked || userUnblocked) {
    return { isblocked: !!userBlocked };
  }
  if (contactRemoved) {
    return { iscontact: false };
  }
  if (change.contactRequestConfirmed) {
    const isOpen = { canmessage: canmessage || requirescontact, requirescontact: false };

    return { iscontact: true, contactrequests: [], ...isOpen };
  }

  return {
    contactrequests: change.contactRequestDeclined
      ? []
      : [{ userid: site.getUserId(), requesteduserid: userId }],
  };
}

/** The same answer with other people in it, wherever they stand. */
const mapMembers = (answer: object, update: (member: Member) => Member): object =>
  JSON.parse(JSON.stringify(answer), (_, value: unknown) =>
    value && typeof value === 'object' && 'isblocked' in value && 'id' in value
      ? update(value as Member)
      : value,
  );

function sortByName(people: Member[]): Member[] {
  const { compare } = new Intl.Collator(currentLocale());

  return people.sort((a, b) => compare(a.fullname, b.fullname));
}

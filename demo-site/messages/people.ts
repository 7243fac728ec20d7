/*
 * Works out how one person appears to another in messaging and whether the two may write to each
 * other. memberOf weighs the other person's status and privacy preference against contacts,
 * blocks, shared courses and the admin flag. It reads site data and changes nothing.
 */
import type { AddonMessagesMember } from '../../src/messaging/messages/messages.contract.ts';
import { fullName, type Person } from '../core/people.ts';
import { pictureUrl } from '../core/pictures.ts';
import { refuse } from '../core/refusal.ts';
import type { DemoSite } from '../core/site.ts';
import { shareCourse } from '../courses/data.ts';
import { areContacts, hasBlocked, messagesOf } from './data.ts';

/** Who may write to somebody, as their preference says it. */
export const privacy = { courseMembers: 0, onlyContacts: 1, site: 2 } as const;

export function requirePerson(site: DemoSite, id: number): Person {
  const person = site.person(id);
  return person?.status === 'active' ? person : refuse('invalidrecord');
}

/**
 * A preference that was never stored counts as courseMembers. Number makes a stored '1' comparable
 * with the values of privacy by strict equality.
 */
export function privacyOf({ preferences }: Person): number {
  return Number(preferences['message_blocknoncontacts'] ?? privacy.courseMembers);
}

/** How somebody looks to the one who asks, and what the two may do with each other. */
export function memberOf(site: DemoSite, user: Person, person: Person): AddonMessagesMember {
  const data = messagesOf(site);
  const picture = pictureUrl(site, person);
  const iscontact = areContacts(data, user.id, person.id);
  // Admins, the person themselves and contacts get in whatever the preference says. A shared
  // course helps only under courseMembers, so onlyContacts leaves just those three ways.
  const isOpen =
    !!user.admin ||
    user === person ||
    iscontact ||
    privacyOf(person) === privacy.site ||
    (privacyOf(person) === privacy.courseMembers && shareCourse(site, user, person));
  // The ids are swapped compared with isblocked below. Somebody shut out also gets requirescontact
  // false, so they are not told to ask for contact.
  const isShutOut = hasBlocked(data, person.id, user.id) && !user.admin;
  return {
    id: person.id,
    fullname: fullName(person),
    profileurl: `${site.url}/user/profile.php?id=${person.id}`,
    profileimageurl: picture,
    profileimageurlsmall: picture,
    isonline: site.now - person.lastaccess < 300,
    showonlinestatus: true,
    isblocked: hasBlocked(data, user.id, person.id),
    iscontact,
    isdeleted: person.status === 'deleted',
    canmessage: person.status === 'active' && isOpen && !isShutOut,
    canmessageevenifblocked: !!person.admin,
    requirescontact: !isOpen && !isShutOut,
    contactrequests: data.requests
      .filter(({ from, to }) => [from, to].includes(user.id) && [from, to].includes(person.id))
      .map(({ from, to }) => ({ userid: from, requesteduserid: to })),
  };
}

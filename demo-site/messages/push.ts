/*
 * Turns a new chat message into pushes for the other members' devices. Each member who has not
 * muted the conversation is checked with reaches, and push then asks for the payload once per
 * device, in that device's language.
 */
import type { DemoSite } from '../core/site.ts';
import { say } from '../core/text.ts';
import { push, senderOf } from '../notifications/data.ts';
import { reaches } from '../notifications/preferences.ts';
import type { Conversation, Message } from './data.ts';

/**
 * Used both for the preference check and in the payload, so the two cannot drift apart.
 */
const kind = { component: 'tavrek', name: 'instantmessage' };

/** Sends a new message to the devices of all who take part, unless they have muted the conversation. */
export function pushMessage(site: DemoSite, conversation: Conversation, message: Message): void {
  const { id: conversationid, members, mutedBy } = conversation;
  // Falsy when the writer is unknown; spreading it below then adds no fields.
  const sender = senderOf(site, message.userid);
  for (const userid of members.filter((id) => id !== message.userid && !mutedBy.includes(id))) {
    const person = site.person(userid);
    if (person && reaches(person, kind, 'airnotifier')) {
      push(site, userid, (language) => ({
        id: message.id,
        notif: 0,
        title: sender && sender.userfromfullname,
        message: say(message.text, language),
        tavrekcomponent: kind.component,
        name: kind.name,
        customdata: { conversationid },
        ...sender,
      }));
    }
  }
}

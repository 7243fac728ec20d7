import type { SiteFunction } from '../../services/sites/protocol.contract';

/** Somebody as the caller may see and write to them. */
export interface AddonMessagesMember {
  id: number;
  fullname: string;
  profileurl: string;
  profileimageurl: string;
  profileimageurlsmall: string;
  isonline: boolean;
  showonlinestatus: boolean;
  /** By the caller. */
  isblocked: boolean;
  iscontact: boolean;
  isdeleted: boolean;
  canmessage: boolean;
  /** Such as an administrator, whom nobody can block. */
  canmessageevenifblocked: boolean;
  /** Whether only contacts may write to them. */
  requirescontact: boolean;
  /** Who has asked whom. */
  contactrequests?: { userid: number; requesteduserid: number }[];
}

export interface AddonMessagesConversation {
  id: number;
  /** 1 with one person, 2 in a group, 3 with oneself. */
  type: number;
  name: string;
  subname?: string;
  imageurl?: string;
  membercount: number;
  /** The other one of two people, or oneself. */
  userid?: number;
  /** That person; in a group, who wrote the last message, if that is known. */
  members: AddonMessagesMember[];
  unreadcount: number;
  isfavourite: boolean;
  ismuted: boolean;
  candeletemessagesforallusers: boolean;
  /** Markup. */
  lastmessage?: string;
  /** In seconds. */
  lastmessagedate?: number;
  sentfromcurrentuser?: boolean;
}

export interface AddonMessagesSiteMessage {
  /** Later messages have higher ones. */
  id: number;
  useridfrom: number;
  /** Markup. */
  text: string;
  /** In seconds. */
  timecreated: number;
  /** What the sender's device called it. Only the sender gets it. */
  clientid?: string;
}

/** What the site has made of a text: the message, and the version of its conversation from then on. */
export interface AddonMessagesTaken extends AddonMessagesSiteMessage {
  version: number;
  /** Where the site has conversations. */
  conversationid?: number;
}

/** The messages of a conversation from the newest on, skipping `limitfrom` of them; the newest stands last. */
export interface AddonMessagesPage<Message = AddonMessagesSiteMessage> {
  messages: Message[];
  /** Who wrote them. */
  members: AddonMessagesMember[];
  /** How many older ones there are. */
  older: number;
  /** Grows when messages come or go. */
  version: number;
  /** The oldest message that the caller hasn't read. */
  firstunreadid?: number;
}

/** A message on sites that know no conversations. */
export interface AddonMessagesDiscussionMessage extends AddonMessagesSiteMessage {
  useridto: number;
  userfromfullname: string;
  usertofullname: string;
  read: boolean;
}

/** The last message between the caller and somebody, on sites that know no conversations. */
export interface AddonMessagesSiteDiscussion {
  userid: number;
  fullname: string;
  profileimageurl: string;
  profileimageurlsmall: string;
  unread: boolean;
  message: string;
  /** In seconds. */
  timecreated: number;
}

export interface AddonMessagesKindCounts {
  favourites: number;
  individual: number;
  group: number;
  self: number;
}

export interface AddonMessagesUserResult extends AddonMessagesMember {
  conversationid?: number;
  lastmessage?: string;
  lastmessagedate?: number;
  sentfromcurrentuser?: boolean;
}

export interface AddonMessagesMessageResult {
  /** The other one of two people; who wrote it, in a group. */
  userid: number;
  /** Of that person, or of the group. */
  fullname: string;
  profileimageurl: string;
  profileimageurlsmall: string;
  isonline: boolean;
  showonlinestatus: boolean;
  isblocked: boolean;
  /** Absent on sites that know no conversations. */
  conversationid?: number;
  messageid: number;
  lastmessage: string;
  lastmessagedate: number;
  sentfromcurrentuser: boolean;
}

/** How one kind of notification reaches the person over one way, such as e-mail. */
export interface AddonMessagesPreferenceProcessor {
  name: string;
  displayname: string;
  /** The site has decided. */
  locked: boolean;
  lockedmessage?: string;
  enabled: boolean;
  /** While the person is signed in on the site, and while not. The site asks before 4.0. */
  loggedin: { name: string; checked: boolean };
  loggedoff: { name: string; checked: boolean };
}

export interface AddonMessagesPreferenceNotification {
  displayname: string;
  preferencekey: string;
  processors: AddonMessagesPreferenceProcessor[];
}

export interface AddonMessagesPreferences {
  /** Who may write to the person; before 3.6, whether only contacts may. */
  blocknoncontacts: number | boolean;
  /** All notifications are off. */
  disableall: boolean;
  components: { displayname: string; notifications: AddonMessagesPreferenceNotification[] }[];
}

interface Limits {
  limitfrom: number;
  limitnum: number;
}
interface OtherUser {
  userid: number;
}
interface OneConversation {
  conversationid: number;
}
interface Done {
  status: boolean;
}
type Nothing = Record<never, never>;

declare global {
  interface SiteFunctions {
    /** Changes whenever anything in the caller's messages does: cheap to ask again and again. */
    core_message_get_version: SiteFunction<Nothing, { version: number }>;

    // Conversations, from 3.6 on.
    core_message_get_conversations: SiteFunction<
      { types?: number[]; favourites: boolean } & Limits,
      { conversations: AddonMessagesConversation[]; total: number }
    >;
    /** `ormore`: the site has stopped counting the unread ones. */
    core_message_get_conversation_counts: SiteFunction<
      Nothing,
      { total: AddonMessagesKindCounts; unread: AddonMessagesKindCounts; ormore: boolean }
    >;
    core_message_get_conversation: SiteFunction<OneConversation, AddonMessagesConversation>;
    /** Fails with "errorconversationdoesnotexist" when they haven't written yet. */
    core_message_get_conversation_between_users: SiteFunction<OtherUser, AddonMessagesConversation>;
    core_message_get_self_conversation: SiteFunction<Nothing, AddonMessagesConversation>;
    core_message_get_conversation_messages: SiteFunction<
      OneConversation & Limits,
      AddonMessagesPage
    >;
    core_message_get_conversation_members: SiteFunction<
      OneConversation & Limits,
      { members: AddonMessagesMember[]; canloadmore: boolean }
    >;
    /** Up to the message, or all. */
    core_message_mark_conversation_read: SiteFunction<
      OneConversation & { messageid?: number },
      Done
    >;
    core_message_set_favourite: SiteFunction<OneConversation & { favourite: boolean }, Done>;
    core_message_mute_conversation: SiteFunction<OneConversation & { muted: boolean }, Done>;
    /** For the caller only. */
    core_message_delete_conversation: SiteFunction<OneConversation, Done>;
    core_message_send_group_message: SiteFunction<
      OneConversation & { text: string; clientid: string },
      AddonMessagesTaken
    >;

    // What all sites have. Texts that are sent are plain.
    core_message_send_message: SiteFunction<
      OtherUser & { text: string; clientid: string },
      AddonMessagesTaken
    >;
    core_message_delete_message: SiteFunction<{ messageid: number; foreveryone: boolean }, Done>;
    core_message_search_messages: SiteFunction<
      { search: string; userid?: number } & Limits,
      { messages: AddonMessagesMessageResult[]; canloadmore: boolean }
    >;
    core_message_get_member: SiteFunction<OtherUser, AddonMessagesMember>;
    core_message_block_user: SiteFunction<OtherUser, Done>;
    core_message_unblock_user: SiteFunction<OtherUser, Done>;
    core_message_delete_contact: SiteFunction<OtherUser, Done>;
    core_message_get_preferences: SiteFunction<Nothing, AddonMessagesPreferences>;

    // Contacts, from 3.6 on.
    core_message_create_contact_request: SiteFunction<OtherUser, Done>;
    core_message_confirm_contact_request: SiteFunction<OtherUser, Done>;
    core_message_decline_contact_request: SiteFunction<OtherUser, Done>;
    core_message_get_contacts: SiteFunction<
      Limits,
      { contacts: AddonMessagesMember[]; canloadmore: boolean }
    >;
    core_message_get_contact_requests: SiteFunction<
      Limits,
      { requests: AddonMessagesMember[]; total: number }
    >;
    core_message_search_users: SiteFunction<
      { search: string } & Limits,
      {
        contacts: AddonMessagesUserResult[];
        noncontacts: AddonMessagesUserResult[];
        canloadmorecontacts: boolean;
        canloadmorenoncontacts: boolean;
      }
    >;

    // Discussions, on sites that know no conversations.
    core_message_get_discussions: SiteFunction<
      Nothing,
      { discussions: AddonMessagesSiteDiscussion[] }
    >;
    core_message_get_discussion_messages: SiteFunction<
      OtherUser & Limits,
      Omit<AddonMessagesPage<AddonMessagesDiscussionMessage>, 'members' | 'firstunreadid'>
    >;
    core_message_mark_discussion_read: SiteFunction<OtherUser & { messageid?: number }, Done>;
    core_message_get_all_contacts: SiteFunction<
      Nothing,
      Record<'online' | 'offline' | 'blocked' | 'strangers', AddonMessagesMember[]>
    >;
    core_message_search_contacts: SiteFunction<
      { search: string },
      { contacts: AddonMessagesMember[] }
    >;
  }
}

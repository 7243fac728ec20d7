import type { AddonMessagesKindCounts, AddonMessagesMember } from '../messages.contract';

declare global {
  interface CoreEventsData {
    /** A conversation has another last message, or none. */
    addon_messages_new_message: {
      conversationId?: number;
      userId?: number;
      message?: string;
      /** In milliseconds. */
      timecreated: number;
      userFrom?: AddonMessagesMember;
      sentfromcurrentuser: boolean;
      /** The site doesn't have it yet. */
      isUnsent: boolean;
      isfavourite: boolean;
      type?: number;
    };
    /** Somebody has read a conversation. */
    addon_messages_read_changed: { conversationId?: number; userId?: number };
    /** The list beside a conversation has to open the one with this person. */
    addon_messages_open_conversation: { userId: number };
    addon_messages_update_conversation_list: {
      conversationId: number;
      action: 'favourite' | 'mute' | 'delete';
      value?: boolean;
    };
    /** What the user and somebody else may do with each other is different now. */
    addon_messages_member_changed: AddonMessagesMemberChange;
    addon_messages_unread_conversation_counts: AddonMessagesUnreadCounts & { siteId: string };
    addon_messages_contact_requests_count: { count: number; siteId: string };
    addon_messages_autom_synced: { exchange: string; warnings: string[] };
  }
}

export interface AddonMessagesMemberChange {
  userId: number;
  userBlocked?: boolean;
  userUnblocked?: boolean;
  contactRequestConfirmed?: boolean;
  contactRequestDeclined?: boolean;
  contactRemoved?: boolean;
}

/** How many conversations of each kind have something unread; favourites are counted as such only. */
export interface AddonMessagesUnreadCounts extends AddonMessagesKindCounts {
  /** There are more than the site has counted. */
  orMore: boolean;
}

export const NEW_MESSAGE_EVENT = 'addon_messages_new_message';
export const READ_CHANGED_EVENT = 'addon_messages_read_changed';
export const OPEN_CONVERSATION_EVENT = 'addon_messages_open_conversation';
export const UPDATE_CONVERSATION_LIST_EVENT = 'addon_messages_update_conversation_list';
export const MEMBER_INFO_CHANGED_EVENT = 'addon_messages_member_changed';
export const UNREAD_CONVERSATION_COUNTS_EVENT = 'addon_messages_unread_conversation_counts';
export const CONTACT_REQUESTS_COUNT_EVENT = 'addon_messages_contact_requests_count';

import type { SiteFunction } from '../../services/sites/protocol.contract';

export interface AddonModChatRecord {
  /** The chat's own id, not that of its module. */
  id: number;
  cmid: number;
  course: number;
  name: string;
  /** When the class meets here next, in seconds; absent when there is no date. */
  chattime?: number;
  /** Whether the caller may take part. */
  canchat: boolean;
}

export interface AddonModChatUser {
  id: number;
  fullname: string;
  profileimageurl?: string;
}

export interface AddonModChatMessage {
  id: number;
  userid: number;
  userfullname: string;
  userpictureurl?: string;
  /** As it was typed. What the site notes by itself is "enter" or "exit". */
  message: string;
  system: boolean;
  /** Whom the sender beeps: a person, or everybody. */
  beep?: number | 'all';
  /** That person's name. */
  beepfullname?: string;
  /** In seconds. */
  timestamp: number;
}

/** A talk of the past. */
export interface AddonModChatSession {
  /** In seconds. */
  sessionstart: number;
  sessionend: number;
  sessionusers: { userid: number; userfullname: string; messagecount: number }[];
}

declare global {
  interface SiteFunctions {
    mod_chat_get_chat: SiteFunction<{ cmid: number }, AddonModChatRecord>;
    mod_chat_view_chat: SiteFunction<{ chatid: number }, { status: boolean }>;
    /** Somebody comes in, where groups talk apart to their own. Whoever isn't heard of any more has left. */
    mod_chat_login_user: SiteFunction<{ chatid: number }, { chatsid: string }>;
    /** The messages from `chatlasttime` on, oldest first. Those of that very second may come again. */
    mod_chat_get_chat_latest_messages: SiteFunction<
      { chatsid: string; chatlasttime: number },
      { messages: AddonModChatMessage[]; chatnewlasttime: number }
    >;
    mod_chat_get_chat_users: SiteFunction<{ chatsid: string }, { users: AddonModChatUser[] }>;
    /** Without a text, it's a beep. */
    mod_chat_send_chat_message: SiteFunction<
      { chatid: number; messagetext: string; beepid: number },
      { messageid: number }
    >;
    /** With `showall`, also those in which somebody was alone. Newest first. */
    mod_chat_get_sessions: SiteFunction<
      { chatid: number; groupid: number; showall: boolean },
      { sessions: AddonModChatSession[] }
    >;
    mod_chat_get_session_messages: SiteFunction<
      { chatid: number; groupid: number; sessionstart: number; sessionend: number },
      { messages: AddonModChatMessage[] }
    >;
    mod_chat_view_sessions: SiteFunction<
      { cmid: number; start: number; end: number },
      { status: boolean }
    >;
  }
}

import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import { CoreGroups } from '@/services/course/groups';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import type {
  AddonModChatMessage,
  AddonModChatRecord,
  AddonModChatSession,
  AddonModChatUser,
} from './chat.contract';

/** The path of chats in a site: "mod_chat/11/2000". */
export const ADDON_MOD_CHAT_PAGE_NAME = 'mod_chat';

/** What somebody says. It waits for no connection: who reads it later has missed the talk. */
export const CHAT_MESSAGE: CoreOfflineWork<{
  chatid: number;
  messagetext: string;
  beepid: number;
}> = {
  name: 'mod_chat_message',
  send: ({ data, write }) => write('mod_chat_send_chat_message', data),
};

/** Chats: people of a course who talk at the same time, and what they have said. */
@Injectable({ providedIn: 'root' })
export class AddonModChatProvider extends CoreActivityProviderBase {
  readonly modName = 'chat';

  readonly getChat = this.reader('mod_chat_get_chat');

  // Those who are there now.

  /** Comes in. Answers the id of the session. */
  async loginUser(chatid: number, siteId: string): Promise<string> {
    const site = await CoreSites.getSite(siteId);

    return (await site.write('mod_chat_login_user', { chatid }, { onlyAsks: true })).chatsid;
  }

  async getLatestMessages(
    chatsid: string,
    chatlasttime: number,
    siteId: string,
  ): Promise<{ messages: AddonModChatMessage[]; chatnewlasttime: number }> {
    const site = await CoreSites.getSite(siteId);

    return site.write(
      'mod_chat_get_chat_latest_messages',
      { chatsid, chatlasttime },
      { onlyAsks: true },
    );
  }

  async getChatUsers(chatsid: string, siteId: string): Promise<AddonModChatUser[]> {
    const site = await CoreSites.getSite(siteId);

    return (await site.write('mod_chat_get_chat_users', { chatsid }, { onlyAsks: true })).users;
  }

  // The talks of the past.

  async getSessions(
    { id: chatid, cmid }: AddonModChatRecord,
    groupid: number,
    showall: boolean,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModChatSession[]> {
    const params = { chatid, groupid, showall };

    return (await this.readActivity(cmid, 'mod_chat_get_sessions', params, options)).sessions;
  }

  async getSessionMessages(
    { id: chatid, cmid }: AddonModChatRecord,
    groupid: number,
    { sessionstart, sessionend }: Pick<AddonModChatSession, 'sessionstart' | 'sessionend'>,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModChatMessage[]> {
    const params = { chatid, groupid, sessionstart, sessionend };

    return (await this.readActivity(cmid, 'mod_chat_get_session_messages', params, options))
      .messages;
  }

  async logViewSessions(
    cmid: number,
    period: { start: number; end: number },
    courseId: number,
    siteId: string,
  ): Promise<void> {
    const params = { cmid, ...period };
    await CoreCourseLogHelper.log('mod_chat_view_sessions', params, { courseId, siteId });
  }

  async storeContent(
    { id }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
  ): Promise<string[]> {
    const chat = await this.getChat(id, options);
    // As the list of past talks has them.
    const { defaultGroupId } = await CoreGroups.getActivityGroupInfo(id, false, options.siteId);
    const sessions = await this.getSessions(chat, defaultGroupId, false, options);
    await Promise.all(
      sessions.map((session) => this.getSessionMessages(chat, defaultGroupId, session, options)),
    );

    return [];
  }
}

export const AddonModChat = makeSingleton(AddonModChatProvider);

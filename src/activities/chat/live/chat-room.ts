import { signal } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { AddonModChat, CHAT_MESSAGE } from '../chat-service';
import type { AddonModChatMessage, AddonModChatUser } from '../chat.contract';

/** How often the site is asked for new messages, in milliseconds. */
export const POLL_INTERVAL = 4000;

/** A chat in which somebody takes part: asks for what is new, and sends what they say. */
export class ChatRoom {
  readonly messages = signal<AddonModChatMessage[]>([]);
  /** Whether new messages come by themselves. */
  readonly isPolling = signal(false);
  readonly isSending = signal(false);

  private sessionId = '';
  private lastTime = 0;
  private timer?: ReturnType<typeof setInterval>;
  private updating?: Promise<boolean>;
  /** A text that comes back into the box keeps its id: the site may have it already. */
  private textId = crypto.randomUUID() as string;

  constructor(
    private readonly chatId: number,
    private readonly siteId: string,
    /** Told when nothing comes any more. */
    private readonly onLost: (error: unknown) => void,
  ) {}

  async enter(): Promise<void> {
    await this.login();
    await this.fetch();
  }

  start(): void {
    this.timer ??= setInterval(() => void this.update(), POLL_INTERVAL);
    this.isPolling.set(true);
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
    this.isPolling.set(false);
  }

  /** Asks for what is new. Who can't be reached twice in a row is lost, until somebody tries again. */
  update(): Promise<boolean> {
    return (this.updating ??= this.fetchOrEnter().finally(() => (this.updating = undefined)));
  }

  /** Says something, or beeps somebody. Fails when it can't be sent. */
  async send(messagetext: string, beepid = 0): Promise<void> {
    const { siteId, chatId: chatid } = this;
    const id = beepid ? (crypto.randomUUID() as string) : this.textId;
    const data = { chatid, messagetext, beepid };
    this.isSending.set(true);
    try {
      await CoreOfflineSend.run(CHAT_MESSAGE, { siteId, id, data, canStore: false });
      if (!beepid) {
        this.textId = crypto.randomUUID();
      }
    } finally {
      this.isSending.set(false);
    }
    void this.showSent();
  }

  /** Whether that is the last thing that the person has said here. */
  hasJustSaid(text: string): boolean {
    const userId = CoreSites.getCurrentSiteUserId();
    const last = this.messages().findLast(
      ({ userid, system, beep }) => userid === userId && !system && !beep,
    );

    return last?.message.trim() === text.trim();
  }

  /** Those who are there now. The site may have forgotten somebody whose phone was asleep. */
  async getUsers(): Promise<AddonModChatUser[]> {
    const getThem = () => AddonModChat.getChatUsers(this.sessionId, this.siteId);

    return getThem().catch(async () => {
      await this.login();
      return getThem();
    });
  }

  /** What the site is just being asked may not have the message yet. */
  private async showSent(): Promise<void> {
    await this.updating;
    if (this.isPolling()) {
      await this.update();
    }
  }

  private async fetchOrEnter(): Promise<boolean> {
    if (!CoreNetwork.isOnline()) {
      return false;
    }
    try {
      await this.fetch().catch(() => this.enter());
      return true;
    } catch (error) {
      this.stop();
      this.onLost(error);
      return false;
    }
  }

  private async login(): Promise<void> {
    this.sessionId = await AddonModChat.loginUser(this.chatId, this.siteId);
  }

  /** Those of the last second may come again. */
  private async fetch(): Promise<void> {
    const { sessionId, lastTime, siteId } = this;
    const latest = await AddonModChat.getLatestMessages(sessionId, lastTime, siteId);
    const known = new Set(this.messages().map(({ id }) => id));
    const added = latest.messages.filter(({ id }) => !known.has(id));
    if (added.length) {
      // Everybody reads them in the same order, whenever they came.
      this.messages.update((messages) =>
        [...messages, ...added].sort((a, b) => a.timestamp - b.timestamp || a.id - b.id),
      );
    }
    this.lastTime = latest.chatnewlasttime;
  }
}

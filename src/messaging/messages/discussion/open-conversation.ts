import { signal } from '@angular/core';

import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { AddonMessagesConversation, AddonMessagesMember } from '../messages.contract';
import { AddonMessages, AddonMessagesProvider } from '../services/messages';
import { AddonMessagesOffline, type AddonMessagesReceiver } from '../services/offline';
import { ConversationMessages } from './conversation-messages';

interface Options {
  siteId: string;
  readingStrategy?: CoreSitesReadingStrategy;
}

/** What is known of one conversation: with whom it is, and its messages. It may not exist yet. */
export class OpenConversation {
  readonly siteId = CoreSites.getCurrentSiteId();
  readonly currentUserId = CoreSites.getCurrentSiteUserId();
  /** Older sites have one exchange for each person instead. */
  readonly hasConversations = AddonMessages.isGroupMessagingEnabled();

  readonly messages = new ConversationMessages();
  readonly record = signal<AddonMessagesConversation | undefined>(undefined);
  /** The other one of two people. */
  readonly otherMember = signal<AddonMessagesMember | undefined>(undefined);
  readonly members = signal(new Map<number, AddonMessagesMember>(), {
    equal: (before, after) => JSON.stringify([...before]) === JSON.stringify([...after]),
  });

  constructor(
    public conversationId: number | undefined,
    public userId: number | undefined,
  ) {}

  /** Whether something has been read of it. */
  get isKnown(): boolean {
    return !!this.record() || !!this.messages.all().length;
  }

  isSameAs({ siteId, userId, conversationId }: OpenConversation): boolean {
    return (
      siteId === this.siteId &&
      (userId ? userId === this.userId : conversationId === this.conversationId)
    );
  }

  /** Reads what is stored on this device; without it, the site. */
  loadStored(): Promise<void> {
    return this.load(CoreSitesReadingStrategy.CACHE_FIRST);
  }

  /** Reads what the site has now; without a connection, what is stored. */
  refresh(): Promise<void> {
    return this.load(CoreSitesReadingStrategy.SERVER_FIRST);
  }

  /** Reads what the site has now, or fails. */
  catchUp(): Promise<void> {
    return this.load(CoreSitesReadingStrategy.SERVER_ONLY);
  }

  async refreshMessages(): Promise<void> {
    const read = this.pageReader(CoreSitesReadingStrategy.SERVER_FIRST);
    await this.messages.load(read);
  }

  async loadPreviousMessages(): Promise<void> {
    const read = this.pageReader(CoreSitesReadingStrategy.SERVER_FIRST);
    await this.messages.loadPrevious(read);
  }

  get receiver(): AddonMessagesReceiver {
    return this.userId ? { userId: this.userId } : { conversationId: this.conversationId! };
  }

  private async load(readingStrategy: CoreSitesReadingStrategy): Promise<void> {
    const options = { siteId: this.siteId, readingStrategy };
    if (this.hasConversations) {
      const record = await this.findRecord(options);
      this.conversationId = record?.id ?? this.conversationId;
      this.userId = record?.userid ?? this.userId;
      // The header shows both at once.
      this.otherMember.update(
        (known) =>
          known ?? record?.members?.find(({ id }) => this.isOther(id) && id === record.userid),
      );
      this.record.set(record);
    }
    await Promise.all([this.loadMessages(readingStrategy), this.loadOtherMember(options)]);
  }

  private async loadMessages(strategy: CoreSitesReadingStrategy): Promise<void> {
    try {
      await this.messages.load(this.pageReader(strategy));
    } catch (error) {
      if (!this.messages.all().length) {
        await this.messages.load(() => this.readStored());
      }
      throw error;
    }
  }

  private async findRecord(options: Options): Promise<AddonMessagesConversation | undefined> {
    const { conversationId, userId, currentUserId } = this;
    if (conversationId) {
      return AddonMessages.getConversation(conversationId, options);
    }
    if (userId === currentUserId && AddonMessages.isSelfConversationEnabled()) {
      return AddonMessages.getSelfConversation(options);
    }
    try {
      return await AddonMessages.getConversationBetweenUsers(userId!, options);
    } catch (error) {
      const { errorcode } = error as { errorcode?: string };
      // What was written without a connection shows also when nothing else is known.
      const isNew =
        errorcode === 'errorconversationdoesnotexist' ||
        (await AddonMessagesOffline.getMessages(userId!, this.siteId)).length > 0;
      return isNew ? undefined : Promise.reject(error);
    }
  }

  private async loadOtherMember(options: Options): Promise<void> {
    if (!this.userId || !this.isOther(this.userId)) {
      return;
    }
    const member = await AddonMessages.getMemberInfo(this.userId, options).catch((error) =>
      this.record() || this.messages.all().length ? undefined : Promise.reject(error),
    );
    if (member) {
      // Older sites know nothing of requests.
      const isOpen = { canmessage: true, requirescontact: false, contactrequests: [] };
      this.otherMember.set({ ...member, ...(!this.hasConversations && isOpen) });
      this.addMembers([member]);
    }
  }

  private isOther(userId: number): boolean {
    return userId !== this.currentUserId;
  }

  private pageReader(readingStrategy: CoreSitesReadingStrategy) {
    const { siteId, conversationId, userId, hasConversations } = this;

    return async (limitFrom: number, limitNum: number) => {
      const options = { siteId, readingStrategy, limitFrom, limitNum };
      if (!hasConversations) {
        return AddonMessages.getDiscussion(userId!, options);
      }
      if (!conversationId) {
        return this.readStored();
      }
      const page = await AddonMessages.getConversationMessages(conversationId, {
        ...options,
        userId,
      });
      // Before the messages show: those in groups begin with who wrote them.
      this.addMembers(page.members);

      return page;
    };
  }

  /** What waits on this device: all there is until the first message has reached the site. */
  private async readStored() {
    const messages = await AddonMessagesOffline.getMessagesTo(this.receiver, this.siteId);

    return { messages, members: [], canLoadMore: false, older: 0, version: 0 };
  }

  private addMembers(members: AddonMessagesMember[]): void {
    this.members.update(
      (known) => new Map([...known, ...members.map((member) => [member.id, member] as const)]),
    );
  }

  get isGroup(): boolean {
    return this.record()?.type === AddonMessagesProvider.MESSAGE_CONVERSATION_TYPE_GROUP;
  }

  get isSelf(): boolean {
    return this.record()?.type === AddonMessagesProvider.MESSAGE_CONVERSATION_TYPE_SELF;
  }
}

import { CoreActivityItemsSource } from '@/services/course/activity-items-source';
import { type CoreGroupInfo, CoreGroups } from '@/services/course/groups';
import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import type { CoreRouteParams } from '@/services/navigation/page-params';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { AddonModChat } from '../chat-service';
import type { AddonModChatRecord, AddonModChatSession } from '../chat.contract';

interface SessionsChoice {
  groupId: number;
  /** Also those in which somebody was alone. */
  showAll: boolean;
}

/** The past talks of a chat. */
export class AddonModChatSessionsSource extends CoreActivityItemsSource<
  AddonModChatSession,
  AddonModChatRecord,
  SessionsChoice
> {
  override choice: SessionsChoice = { groupId: 0, showAll: false };
  groupInfo?: CoreGroupInfo;

  protected readonly provider = AddonModChat;

  getItemPath({ sessionstart, sessionend }: AddonModChatSession): string {
    return `${sessionstart}/${sessionend}`;
  }

  override getItemQueryParams(session: AddonModChatSession): CoreRouteParams {
    return { ...super.getItemQueryParams(session), groupId: this.choice.groupId };
  }

  protected readActivity(options: CoreSitesCommonWSOptions): Promise<AddonModChatRecord> {
    return AddonModChat.getChat(this.CM_ID, options);
  }

  protected override async prepare(options: CoreSitesCommonWSOptions): Promise<void> {
    await super.prepare(options);
    this.groupInfo = await CoreGroups.getActivityGroupInfo(this.CM_ID, false, this.siteId);
    const groupId = CoreGroups.validateGroupId(this.choice.groupId, this.groupInfo);
    if (groupId !== this.choice.groupId) {
      this.choice = { ...this.choice, groupId };
    }
  }

  protected async readPage(
    _page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<AddonModChatSession>> {
    const { groupId, showAll } = this.choice;

    return { items: await AddonModChat.getSessions(this.activity!, groupId, showAll, options) };
  }
}

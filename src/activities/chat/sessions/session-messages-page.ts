import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { Translate } from '@/services/lang/translate';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreUtils } from '@/services/util/utils';
import { pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreBesideList } from '@/ui/split-view/beside-list';
import { CoreSwipeNavigationDirective } from '@/ui/swipe-navigation/swipe-navigation';
import { AddonModChatMessagesComponent } from '../chat-messages';
import { AddonModChat } from '../chat-service';
import { AddonModChatSessionsSource } from './sessions-source';

/** What was said in a past talk. */
@Component({
  selector: 'page-addon-mod-chat-session-messages',
  templateUrl: './session-messages-page.html',
  imports: [
    AddonModChatMessagesComponent,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreRefreshComponent,
    CoreSwipeNavigationDirective,
    IonContent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModChatSessionMessagesPage {
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  private readonly start = CoreNavigator.getRouteNumberParam('sessionStart') ?? 0;
  private readonly end = CoreNavigator.getRouteNumberParam('sessionEnd') ?? 0;
  private readonly groupId = CoreNavigator.getRouteNumberParam('groupId') ?? 0;

  protected readonly content = pageContent({
    read: async (options) => {
      const chat = await AddonModChat.getChat(this.cmId, options);
      const session = { sessionstart: this.start, sessionend: this.end };
      const messages = await AddonModChat.getSessionMessages(chat, this.groupId, session, options);

      return { chat, messages };
    },
    expire: (siteId) => AddonModChat.invalidateContent(this.cmId, this.courseId, siteId),
    seen: ({ chat }, siteId) => this.logView(chat.id, siteId),
  });
  protected readonly list = new CoreBesideList(
    CoreItemsSourcesTracker.getOrCreateSource(AddonModChatSessionsSource, [
      this.courseId,
      this.cmId,
    ]),
  );

  private async logView(chatid: number, siteId: string): Promise<void> {
    const { cmId, courseId, start, end } = this;
    await CoreUtils.ignoreErrors(
      AddonModChat.logViewSessions(cmId, { start, end }, courseId, siteId),
    );
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_chat_view_sessions',
      name: Translate.instant('addon.mod_chat.messages'),
      data: { chatid, category: 'chat', start, end },
      url: `/mod/chat/report.php?id=${cmId}&start=${start}&end=${end}`,
    });
  }
}

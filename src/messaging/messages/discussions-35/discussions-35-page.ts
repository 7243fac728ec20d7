import {
  ChangeDetectionStrategy,
  Component,
  OnDestroy,
  OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreMainMenuUserButtonComponent } from '@/mainmenu/user-menu/user-button';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreReadFailure } from '@/services/dialogs/read-failure';
import { listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreLatest } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSearchBoxComponent } from '@/ui/search-box/search-box';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { ConversationOpener } from '../conversation-opener';
import type { AddonMessagesMessageResult } from '../messages.contract';
import { AddonMessagesRowComponent } from '../row/row';
import { AddonMessagesFollower } from '../services/changes';
import type { AddonMessagesDiscussion } from '../services/conversations';
import { NEW_MESSAGE_EVENT, READ_CHANGED_EVENT } from '../services/events';
import { AddonMessages, AddonMessagesProvider } from '../services/messages';

/** The people with whom the user has written, on sites without conversations. */
@Component({
  selector: 'addon-messages-discussions',
  templateUrl: './discussions-35-page.html',
  styles: `
    h2 {
      display: flex;
      align-items: center;
      justify-content: space-between;
      margin: var(--space-4) var(--space-4) var(--space-1);
      color: var(--text-quiet);
      font-size: var(--text-small);
    }
  `,
  imports: [
    AddonMessagesRowComponent,
    CoreBackButton,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreEmptyBoxComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreMainMenuUserButtonComponent,
    CoreSearchBoxComponent,
    CoreSplitViewComponent,
    IonBadge,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonMessagesDiscussions35Page implements OnInit, OnDestroy {
  protected readonly discussions = signal<AddonMessagesDiscussion[]>([]);
  protected readonly failure = new CoreReadFailure(
    'addon.messages.errorwhileretrievingdiscussions',
  );
  protected readonly loaded = signal(false);
  protected readonly loadingMessage = signal('');
  /** What a search has found, while it shows. */
  protected readonly results = signal<AddonMessagesMessageResult[] | undefined>(undefined);

  private readonly siteId = CoreSites.getCurrentSiteId();
  protected readonly opener = new ConversationOpener('/messages/index');
  private readonly splitView = viewChild.required(CoreSplitViewComponent);
  private readonly latest = new CoreLatest();
  private readonly follower = new AddonMessagesFollower(
    this.siteId,
    AddonMessagesProvider.POLL_INTERVAL,
    () => this.read(CoreSitesReadingStrategy.SERVER_ONLY),
  );

  constructor() {
    listen(
      NEW_MESSAGE_EVENT,
      ({ userId, message = '', timecreated }) => this.follow(userId, message, timecreated),
      this.siteId,
    );
    listen(
      READ_CHANGED_EVENT,
      ({ userId }) => {
        this.change(userId, { unread: false });
        void CoreUtils.ignoreErrors(AddonMessages.refreshUnreadConversationCounts(this.siteId));
      },
      this.siteId,
    );
  }

  async ngOnInit(): Promise<void> {
    const isStored = await CoreUtils.promiseWorks(this.read(CoreSitesReadingStrategy.CACHE_FIRST));
    this.loaded.set(isStored);
    await this.fetchData();
    this.loaded.set(true);
    const [first] = this.discussions();
    if (first && !this.opener.hasOpen() && this.splitView().isWide) {
      await this.gotoDiscussion(first.userid);
    }
  }

  ionViewDidEnter(): void {
    void this.follower.start();
  }

  ionViewWillLeave(): void {
    this.follower.stop();
  }

  ngOnDestroy(): void {
    this.follower.stop();
  }

  protected async refreshData(refresher?: HTMLIonRefresherElement): Promise<void> {
    await this.fetchData();
    await refresher?.complete();
  }

  protected async searchMessage(text: string): Promise<void> {
    CoreKeyboard.close();
    this.loadingMessage.set(Translate.instant('core.searching'));
    this.loaded.set(false);
    try {
      const { messages } = await this.latest.run(() =>
        AddonMessages.searchMessages(text, undefined, undefined, undefined, this.siteId),
      );
      this.results.set(messages);
    } catch (error) {
      const message = 'addon.messages.errorwhileretrievingmessages';
      await CoreDomUtils.showErrorModalDefault(error, message, true);
    }
    this.loaded.set(true);
  }

  protected async clearSearch(): Promise<void> {
    this.results.set(undefined);
    await this.fetchData();
  }

  protected async gotoDiscussion(userId: number): Promise<void> {
    await this.opener.open({ userId }, this.splitView());
  }

  protected async gotoContacts(): Promise<void> {
    const discussionUserId = this.splitView().isWide ? this.opener.getOpen().userId : undefined;
    const params = discussionUserId ? { discussionUserId } : undefined;
    await CoreNavigator.navigateToSitePath('/messages/contacts-35', { params });
  }

  protected async gotoSettings(): Promise<void> {
    await CoreNavigator.navigateToSitePath('/messages/message-settings');
  }

  private async fetchData(): Promise<void> {
    this.loadingMessage.set(Translate.instant('core.loading'));
    try {
      await this.read(CoreSitesReadingStrategy.SERVER_FIRST);
      this.failure.clear();
    } catch (error) {
      this.failure.tell(error, { hasContent: this.discussions().length > 0 });
    }
  }

  private async read(readingStrategy: CoreSitesReadingStrategy): Promise<void> {
    const options = { readingStrategy };
    this.show(Object.values(await AddonMessages.getDiscussions(this.siteId, options)));
    // From the same answer.
    await AddonMessages.getUnreadConversationCounts(this.siteId);
  }

  /** The one with the newest message stands first. */
  private show(discussions: AddonMessagesDiscussion[]): void {
    this.discussions.set(
      discussions.toSorted((a, b) => b.message.timecreated - a.message.timecreated),
    );
  }

  /** Shows at once what an open conversation tells. */
  private follow(userId: number | undefined, message: string, timecreated: number): void {
    const known = this.discussions().find(({ userid }) => userid === userId);
    if (known) {
      this.change(userId, { message: { ...known.message, message, timecreated } });
    } else if (userId && message) {
      void this.fetchData();
    }
  }

  private change(userId: number | undefined, change: Partial<AddonMessagesDiscussion>): void {
    this.show(
      this.discussions().map((discussion) =>
        discussion.userid === userId ? { ...discussion, ...change } : discussion,
      ),
    );
  }
}

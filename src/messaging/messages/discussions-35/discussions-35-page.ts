/*
 * Keeps a list of one-to-one exchanges up to date and runs searches in their messages. Each
 * reading of the list goes through read(), which replaces the signal `all`; events patch that
 * signal in between, and the sorted view is computed from it and from the texts not yet sent.
 * Opening the page reads with the cache first and then asks the site, while the follower reads
 * again as long as the page is in front. Searches have a CoreLatest of their own, so a newer
 * search, or clearing it, overtakes one still under way.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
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
import { CoreReadFailure, tellReaders } from '@/services/dialogs/read-failure';
import { listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreLatest, CoreOvertakenError } from '@/services/util/latest';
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
import { exchangeOf, MESSAGES_SYNCED } from '../services/offline';
import { type AddonMessagesUnsent, byTime, readUnsent } from '../services/unsent';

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
  private readonly all = signal<AddonMessagesDiscussion[]>([]);
  /**
   * Keyed by what exchangeOf() gives, so a lookup has to build its key with the same function.
   */
  private readonly unsent = signal(new Map<string, AddonMessagesUnsent>());
  /** The one with the newest message stands first. */
  protected readonly discussions = computed(() =>
    byTime(this.all(), ({ userid, message }) => ({
      date: message.timecreated / 1000,
      unsent: this.unsent().get(exchangeOf({ userId: userid })),
    })),
  );
  /**
   * Cleared and told in fetchData() alone: a read by the follower that fails leaves it as it was.
   */
  protected readonly failure = new CoreReadFailure(
    'addon.messages.errorwhileretrievingdiscussions',
  );
  /**
   * Becomes true once the cache has answered, or else when the first request to the site has
   * ended, even with an error.
   */
  private readonly isRead = signal(false);
  private readonly isSearching = signal(false);
  /**
   * A search on a list that was read gives true && !true, so this falls back to false until the
   * search ends.
   */
  protected readonly loaded = computed(() => this.isRead() && !this.isSearching());
  protected readonly loadingMessage = signal('');
  /** What a search has found, while it shows. */
  protected readonly results = signal<AddonMessagesMessageResult[] | undefined>(undefined);

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * Taken once, so that all reads and listeners of this page stay with one site, even if the
   * current site changes meanwhile.
   */
  private readonly siteId = CoreSites.getCurrentSiteId();
  protected readonly opener = new ConversationOpener('/messages/index');
  /**
   * A required query throws when it is read before the view has its result; ngOnInit() reads it
   * after its awaits.
   */
  private readonly splitView = viewChild.required(CoreSplitViewComponent);
  /**
   * For searches alone. Reads of the list don't pass through it, so clearSearch() can overtake a
   * search without stopping them.
   */
  private readonly latest = new CoreLatest();
  private readonly follower = new AddonMessagesFollower(
    this.siteId,
    AddonMessagesProvider.POLL_INTERVAL,
    () => this.read(CoreSitesReadingStrategy.SERVER_ONLY),
  );

  constructor() {
    listen(NEW_MESSAGE_EVENT, (change) => this.follow(change), this.siteId);
    listen(MESSAGES_SYNCED, () => this.loadUnsent(), this.siteId);
    listen(
      READ_CHANGED_EVENT,
      ({ userId }) => {
        // The row is patched in place, without reading the list again. The counts are asked for
        // apart from that, and their failure is ignored because the list doesn't depend on them.
        this.change(userId, { unread: false });
        void CoreUtils.ignoreErrors(AddonMessages.refreshUnreadConversationCounts(this.siteId));
      },
      this.siteId,
    );
  }

  async ngOnInit(): Promise<void> {
    // A cache that can't answer is no error here: it gives false, and the page goes on loading
    // until the site has been asked.
    const isStored = await CoreUtils.promiseWorks(this.read(CoreSitesReadingStrategy.CACHE_FIRST));
    this.isRead.set(isStored);
    // Doesn't reject when the read fails, so the steps below also run without a connection.
    await this.fetchData();
    this.isRead.set(true);
    CoreSites.loginNavigationFinished();
    // Taken from the sorted list after the site was asked, so it is the newest. With an empty list
    // it is undefined, and nothing is opened.
    const [first] = this.discussions();
    const canOpen = first && (await this.opener.canOpenFirst(this.splitView()));
    // Asked after the waits above, as the user may have opened a conversation in the meantime.
    if (canOpen && !this.opener.hasOpen()) {
      await this.gotoDiscussion(first.userid);
    }
  }

  /**
   * Runs each time the page comes to the front, unlike ngOnInit(), so texts left unsent elsewhere
   * show on return.
   */
  ionViewDidEnter(): void {
    void this.loadUnsent();
    void this.follower.start();
  }

  ionViewWillLeave(): void {
    this.follower.stop();
  }

  /**
   * Leaving has usually stopped the follower already, so its stop() must bear being called twice.
   */
  ngOnDestroy(): void {
    this.follower.stop();
  }

  protected async refreshData(refresher?: HTMLIonRefresherElement): Promise<void> {
    // Handles its own read errors, so the refresher is also completed after a failed read.
    await this.fetchData();
    await refresher?.complete();
  }

  protected async searchMessage(text: string): Promise<void> {
    CoreKeyboard.close();
    this.loadingMessage.set(Translate.instant('core.searching'));
    this.isSearching.set(true);
    try {
      const { messages } = await this.latest.run(() =>
        AddonMessages.searchMessages(text, undefined, undefined, undefined, this.siteId),
      );
      this.results.set(messages);
      // A search may end before the first read of the list does; without this, `loaded` would hold
      // its results back.
      this.isRead.set(true);
      this.isSearching.set(false);
    } catch (error) {
      // An overtaken search must leave isSearching alone: it belongs to the newer search by now,
      // or clearSearch() has already reset it.
      if (!(error instanceof CoreOvertakenError)) {
        this.isSearching.set(false);
        const message = 'addon.messages.errorwhileretrievingmessages';
        await tellReaders(this.element, error, message);
      }
    }
  }

  protected async clearSearch(): Promise<void> {
    // Comes first, so that a late answer can't put results back after they were cleared.
    this.latest.overtake();
    this.results.set(undefined);
    this.isSearching.set(false);
    await this.fetchData();
  }

  protected async gotoDiscussion(userId: number): Promise<void> {
    await this.opener.open({ userId }, this.splitView());
    // The conversation that was open before may have left an unfinished text, which its row can
    // show now.
    await this.loadUnsent();
  }

  /** Nothing for the conversation that is open beside the list: its texts can be seen there. */
  protected unsentTo(userId: number): AddonMessagesUnsent | undefined {
    return this.opener.isOpen({ userId }) ? undefined : this.unsent().get(exchangeOf({ userId }));
  }

  private async loadUnsent(): Promise<void> {
    this.unsent.set(await readUnsent(this.siteId));
  }

  protected async gotoContacts(): Promise<void> {
    // In a narrow view no conversation stands beside the list, so none is passed on. In a wide one
    // with user 12 open, the contacts get { discussionUserId: 12 }.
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
      // Whether rows are there is decided after the failure: a failed read leaves the earlier list
      // in place.
      this.failure.tell(error, { hasContent: this.discussions().length > 0 });
    }
  }

  /**
   * Hands errors on, and each caller deals with them in its own way: ngOnInit() takes them as "not
   * stored", fetchData() tells them.
   */
  private async read(readingStrategy: CoreSitesReadingStrategy): Promise<void> {
    const options = { readingStrategy };
    this.all.set(Object.values(await AddonMessages.getDiscussions(this.siteId, options)));
    // From the same answer.
    await AddonMessages.getUnreadConversationCounts(this.siteId);
  }

  /** Shows at once what an open conversation tells. */
  private follow({
    userId,
    message,
    timecreated,
    isUnsent,
  }: CoreEventsData[typeof NEW_MESSAGE_EVENT]): void {
    // Needed in all cases, since the event may be about a text that waits as well as one that was
    // sent.
    void this.loadUnsent();
    const known = this.all().find(({ userid }) => userid === userId)?.message;
    if (message === undefined) {
      // An event without a message takes the person off the list. An empty string would not: it
      // counts as a message.
      this.all.update((all) => all.filter(({ userid }) => userid !== userId));
    } else if (known) {
      // An unsent text keeps the date of the last known message, as its own place in the order
      // comes from the map of unsent texts. Dates are in milliseconds here, and the sorting
      // divides them: 1700000000000 becomes 1700000000.
      const time = isUnsent ? known.timecreated : timecreated;
      this.change(userId, { message: { ...known, message, timecreated: time } });
    } else if (userId) {
      // The event hasn't enough for a new row, so the list is read again.
      void this.fetchData();
    }
  }

  /**
   * Builds a new array and a new object for the row, because a signal compares by reference. The
   * merge is shallow: a changed `message` has to be given whole, which is why follow() spreads the
   * known one into it.
   */
  private change(userId: number | undefined, change: Partial<AddonMessagesDiscussion>): void {
    this.all.update((all) =>
      all.map((discussion) =>
        discussion.userid === userId ? { ...discussion, ...change } : discussion,
      ),
    );
  }
}

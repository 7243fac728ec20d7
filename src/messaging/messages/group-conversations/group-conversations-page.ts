/*
 * Shows conversations in three sections and keeps them current through events and repeated reads.
 * Lists and counts come through fetch(): refresh() calls it and tells errors, reload() calls it
 * silently, and the follower calls it directly. An event that carries enough is patched into the
 * sections at once, while others lead to a reload. The map of unsent texts is one signal shared
 * with the sections, so replacing it here also updates their order.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  OnDestroy,
  OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreMainMenuUserButtonComponent } from '@/mainmenu/user-menu/user-button';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { ConversationOpener } from '../conversation-opener';
import type { AddonMessagesConversation } from '../messages.contract';
import { AddonMessagesRowComponent } from '../row/row';
import { AddonMessagesFollower } from '../services/changes';
import {
  CONTACT_REQUESTS_COUNT_EVENT,
  MEMBER_INFO_CHANGED_EVENT,
  NEW_MESSAGE_EVENT,
  OPEN_CONVERSATION_EVENT,
  READ_CHANGED_EVENT,
  UNREAD_CONVERSATION_COUNTS_EVENT,
  UPDATE_CONVERSATION_LIST_EVENT,
} from '../services/events';
import { AddonMessages, AddonMessagesProvider } from '../services/messages';
import { exchangeWith, MESSAGES_SYNCED } from '../services/offline';
import { type AddonMessagesUnsent, readUnsent } from '../services/unsent';
import { ConversationsSection } from './section';

const {
  MESSAGE_CONVERSATION_TYPE_GROUP: GROUP,
  MESSAGE_CONVERSATION_TYPE_INDIVIDUAL: INDIVIDUAL,
  MESSAGE_CONVERSATION_TYPE_SELF: SELF,
  POLL_INTERVAL,
} = AddonMessagesProvider;
const FAILURE = 'addon.messages.errorwhileretrievingdiscussions';

/** All conversations: favourites first, then groups, then those with one person. */
@Component({
  selector: 'page-addon-messages-group-conversations',
  templateUrl: './group-conversations-page.html',
  styleUrl: './group-conversations-page.scss',
  imports: [
    AddonMessagesRowComponent,
    CoreBackButton,
    CoreContextMenuComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreMainMenuUserButtonComponent,
    CoreSplitViewComponent,
    IonBadge,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonRefresher,
    IonRefresherContent,
    IonSpinner,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonMessagesGroupConversationsPage implements OnInit, OnDestroy {
  /**
   * Templates can't reach constants of the module, so this one is offered as a field.
   */
  protected readonly typeGroup = GROUP;
  /**
   * Set after the first read whether that worked or not; tryAgain() takes it back for the length
   * of its own read.
   */
  protected readonly loaded = signal(false);
  protected readonly contactRequestsCount = signal(0);
  /**
   * Has to stand before the sections: fields are set from top to bottom, and each section is
   * handed this signal when it is made.
   */
  private readonly unsent = signal(new Map<string, AddonMessagesUnsent>());
  /**
   * The last error met while no section had a list. It may stay set, since failure() hides it as
   * soon as one has.
   */
  private readonly problem = signal<string | undefined>(undefined);
  /**
   * May name groupConversations, which is set further down, because a computed signal runs when it
   * is first read. An empty list counts as known; just undefined doesn't.
   */
  private readonly isKnown = computed(() =>
    this.groupConversations.some((section) => section.conversations()),
  );
  /** Why there is nothing to show. */
  protected readonly failure = computed(() => (this.isKnown() ? undefined : this.problem()));

  /**
   * Also needed by the fields below, so it can't move under the sections or the follower.
   */
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly opener = new ConversationOpener('/messages/group-conversations');
  private readonly splitView = viewChild.required(CoreSplitViewComponent);

  private readonly favourites = new ConversationsSection(
    'favourites',
    'core.favourites',
    'addon.messages.nofavourites',
    { favourites: true },
    this.siteId,
    this.unsent,
  );
  /**
   * Holds the conversation with oneself too, which is why counts for this section are sums of two
   * numbers.
   */
  private readonly individual = new ConversationsSection(
    'individual',
    'addon.messages.individualconversations',
    'addon.messages.noindividualconversations',
    { types: [INDIVIDUAL, SELF] },
    this.siteId,
    this.unsent,
  );
  private readonly group = new ConversationsSection(
    'group',
    'addon.messages.groupconversations',
    'addon.messages.nogroupconversations',
    { types: [GROUP] },
    this.siteId,
    this.unsent,
  );
  /**
   * Must follow the three fields it gathers.
   */
  protected readonly groupConversations = [this.favourites, this.group, this.individual];

  /**
   * Goes past refresh(), so a failed poll shows no message to the user.
   */
  private readonly follower = new AddonMessagesFollower(this.siteId, POLL_INTERVAL, () =>
    this.fetch(CoreSitesReadingStrategy.SERVER_ONLY),
  );

  constructor() {
    listen(NEW_MESSAGE_EVENT, (change) => this.updateLastMessage(change), this.siteId);
    // Patched in place: the event is enough to clear the number on the row without a request.
    listen(
      READ_CHANGED_EVENT,
      ({ conversationId }) => this.change(conversationId, { unreadcount: 0 }),
      this.siteId,
    );
    listen(
      UPDATE_CONVERSATION_LIST_EVENT,
      ({ conversationId, action, value }) => {
        // Muting changes one value of a row, so a patch will do. After other actions the lists are
        // read again, because change() can't bring a conversation into a section that lacks it.
        if (action === 'mute') {
          this.change(conversationId, { ismuted: value });
        } else {
          void this.reload();
        }
      },
      this.siteId,
    );
    // Just the person is known here, so the opener gets no conversation id.
    listen(
      OPEN_CONVERSATION_EVENT,
      ({ userId }) => this.gotoConversation(undefined, userId),
      this.siteId,
    );
    listen(MEMBER_INFO_CHANGED_EVENT, () => this.reload(), this.siteId);
    // What has waited was sent or refused.
    listen(MESSAGES_SYNCED, () => Promise.all([this.loadUnsent(), this.reload()]), this.siteId);
    listen(
      CONTACT_REQUESTS_COUNT_EVENT,
      ({ count }) => this.contactRequestsCount.set(count),
      this.siteId,
    );
    // The numbers are taken from this event, as fetch() makes no use of what its own request for
    // them returns.
    listen(
      UNREAD_CONVERSATION_COUNTS_EVENT,
      ({ favourites, individual, self, group }) => {
        this.favourites.unread.set(favourites);
        // With 2 unread from individuals and 1 from oneself, the section shows 3.
        this.individual.unread.set(individual + self);
        this.group.unread.set(group);
      },
      this.siteId,
    );
  }

  async ngOnInit(): Promise<void> {
    // What is stored shows at once; the follower brings what the site has now.
    await this.refresh(CoreSitesReadingStrategy.CACHE_FIRST);
    // Reached after a failed read as well, because refresh() deals with the error; failure() then
    // has the reason.
    this.loaded.set(true);
    CoreSites.loginNavigationFinished();
  }

  /**
   * Runs at each return to the page, so texts left in a conversation meanwhile are found.
   */
  ionViewDidEnter(): void {
    void this.loadUnsent();
    void this.follower.start();
  }

  ionViewWillLeave(): void {
    this.follower.stop();
  }

  ngOnDestroy(): void {
    this.follower.stop();
  }

  protected async refreshData(refresher: HTMLIonRefresherElement): Promise<void> {
    await this.refresh();
    await refresher.complete();
  }

  protected async toggleSection(section: ConversationsSection): Promise<void> {
    // Has to change before the refresh, because fetch() loads the sections that are open at that
    // moment. Closing one asks for nothing.
    section.isOpen.update((isOpen) => !isOpen);
    if (section.isOpen()) {
      await this.refresh();
    }
  }

  protected async loadMoreConversations(
    section: ConversationsSection,
    done: () => void,
  ): Promise<void> {
    try {
      await section.loadMore();
    } catch (error) {
      // The section has already noted the failure in loadMoreError and thrown it on; here the user
      // is told.
      await this.showError(error);
    } finally {
      // Also after an error, or the caller would go on waiting.
      done();
    }
  }

  protected nameOf({ type, name }: AddonMessagesConversation): string {
    return type === SELF ? Translate.instant('addon.messages.selfconversationtitle') : name;
  }

  /** Sites may leave out the members of a group whose last writer is gone. */
  protected personIn({ members }: Partial<AddonMessagesConversation>) {
    // Gives undefined for a missing list as well as for an empty one, so callers need to allow for
    // having no person.
    return members?.at(0);
  }

  /** Nothing for the conversation that is open beside the list: its texts can be seen there. */
  protected unsentOf(conversation: AddonMessagesConversation): AddonMessagesUnsent | undefined {
    return this.isOpen(conversation) ? undefined : this.unsent().get(exchangeWith(conversation));
  }

  protected isOpen({ id, userid }: AddonMessagesConversation): boolean {
    // Both ids are given, since a conversation may have been opened by its person alone, as the
    // listener for OPEN_CONVERSATION_EVENT does.
    return this.opener.isOpen({ conversationId: id, userId: userid });
  }

  protected async gotoConversation(conversationId?: number, userId?: number): Promise<void> {
    await this.opener.open({ conversationId, userId }, this.splitView());
    // Read after opening, when the conversation left behind may have kept a text.
    await this.loadUnsent();
  }

  protected async gotoContacts(): Promise<void> {
    await CoreNavigator.navigateToSitePath('/messages/contacts');
  }

  protected async gotoSearch(): Promise<void> {
    await CoreNavigator.navigateToSitePath('/messages/search');
  }

  protected async gotoSettings(): Promise<void> {
    await CoreNavigator.navigateToSitePath('/messages/message-settings');
  }

  protected async tryAgain(): Promise<void> {
    // Lets the page show that it loads instead of the old error.
    this.loaded.set(false);
    await this.refresh();
    this.loaded.set(true);
  }

  private async loadUnsent(): Promise<void> {
    this.unsent.set(await readUnsent(this.siteId));
  }

  /** Reads the list, and tells when that can't be: in its place, or above what shows already. */
  private async refresh(
    readingStrategy: CoreSitesReadingStrategy = CoreSitesReadingStrategy.SERVER_FIRST,
  ): Promise<void> {
    try {
      await this.fetch(readingStrategy);
    } catch (error) {
      // Asked after the failure on purpose: sections read side by side, and one may have got its
      // list before another request failed.
      if (this.isKnown()) {
        await this.showError(error);
      } else {
        this.problem.set(CoreDomUtils.getErrorMessage(error));
      }
    }
  }

  /** The same without a word: it is tried again at the next change. */
  private async reload(): Promise<void> {
    await CoreUtils.ignoreErrors(this.fetch(CoreSitesReadingStrategy.SERVER_FIRST));
  }

  private async fetch(readingStrategy: CoreSitesReadingStrategy): Promise<void> {
    // With the cache first, the stored numbers stay valid, so the first showing needn't wait for
    // the site. Otherwise they are invalidated here, because their getters below are given no
    // reading strategy.
    if (readingStrategy !== CoreSitesReadingStrategy.CACHE_FIRST) {
      await Promise.all([
        AddonMessages.invalidateUnreadConversationCounts(this.siteId),
        AddonMessages.invalidateContactRequestsCache(this.siteId),
      ]);
    }
    // Closed sections are left out, and toggleSection() reads them when they open.
    const open = this.groupConversations.filter((section) => section.isOpen());
    // All requests run side by side, and one that fails makes the whole fetch fail, except the
    // count of contact requests. Just the first result is used: the sections put their lists into
    // their own signals.
    const [counts] = await Promise.all([
      AddonMessages.getConversationCounts(this.siteId),
      AddonMessages.getUnreadConversationCounts(this.siteId),
      CoreUtils.ignoreErrors(AddonMessages.getContactRequestsCount(this.siteId)),
      ...open.map((section) => section.load(readingStrategy)),
    ]);
    this.favourites.count.set(counts.favourites);
    // Matches the types of this section: 5 individual conversations and 1 with oneself give 6.
    this.individual.count.set(counts.individual + counts.self);
    this.group.count.set(counts.group);
  }

  private change(id: number | undefined, change: Partial<AddonMessagesConversation>): void {
    // Goes to all sections, because events don't say which one has the conversation; those without
    // it stay as they are. Without an id nothing happens.
    this.groupConversations.forEach((section) => id && section.change(id, change));
  }

  /** Shows at once what an open conversation tells; all else comes with the next answer of the site. */
  private updateLastMessage({
    conversationId,
    message,
    timecreated,
    isUnsent,
    sentfromcurrentuser,
  }: CoreEventsData[typeof NEW_MESSAGE_EVENT]): void {
    // An event without a time takes the conversation out of the lists. The change below then finds
    // no row and does nothing.
    if (conversationId && !timecreated) {
      this.groupConversations.forEach((section) => section.remove(conversationId));
    }
    // An unsent text leaves lastmessagedate alone, as spreading false adds nothing. For others,
    // milliseconds become whole seconds: 1700000000900 gives 1700000000.
    this.change(conversationId, {
      lastmessage: message,
      sentfromcurrentuser,
      ...(!isUnsent && { lastmessagedate: Math.floor(timecreated / 1000) }),
    });
    void this.loadUnsent();
  }

  private async showError(error: unknown): Promise<void> {
    await CoreDomUtils.showErrorModalDefault(error, FAILURE, true);
  }
}

import { ChangeDetectionStrategy, Component, computed, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreReadFailure } from '@/services/dialogs/read-failure';
import { listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreLatest, CoreOvertakenError } from '@/services/util/latest';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSearchBoxComponent } from '@/ui/search-box/search-box';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { ConversationOpener } from '../conversation-opener';
import { AddonMessagesRowComponent } from '../row/row';
import { MEMBER_INFO_CHANGED_EVENT } from '../services/events';
import { AddonMessages, AddonMessagesProvider } from '../services/messages';
import {
  fromMessage,
  fromUser,
  ResultGroup,
  type ResultType,
  type SearchResult,
} from './result-group';

/** Finds contacts, other people and messages with one text. */
@Component({
  selector: 'page-addon-messages-search',
  templateUrl: './search-page.html',
  styles: `
    h2 {
      margin: var(--space-4) var(--space-4) var(--space-1);
      color: var(--text-quiet);
      font-size: var(--text-small);
    }
    ion-button[expand='block'] {
      width: auto;
      margin: var(--space-2) var(--space-4);
    }
    ion-spinner {
      display: block;
      margin: var(--space-3) auto;
    }
  `,
  imports: [
    AddonMessagesRowComponent,
    CoreBackButton,
    CoreContextMenuComponent,
    CoreEmptyBoxComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreSearchBoxComponent,
    CoreSplitViewComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonSpinner,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonMessagesSearchPage {
  protected readonly contacts = new ResultGroup('contacts', 'addon.messages.contacts');
  protected readonly nonContacts = new ResultGroup('noncontacts', 'addon.messages.noncontacts');
  protected readonly messages = new ResultGroup('messages', 'addon.messages.messages');
  protected readonly groups = [this.contacts, this.nonContacts, this.messages];
  protected readonly isEmpty = computed(() =>
    this.groups.every(({ results }) => !results().length),
  );

  /** The text whose results are shown. */
  protected query = '';
  /** The text that was searched for last. */
  protected wanted = '';
  protected readonly failure = new CoreReadFailure('addon.messages.errorwhileretrievingusers');
  protected readonly displaySearching = signal(false);
  protected readonly displayResults = signal(false);
  protected readonly loadMoreError = signal(false);
  protected readonly selectedResult = signal<SearchResult | undefined>(undefined);

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly opener = new ConversationOpener('/messages/search');
  private readonly splitView = viewChild.required(CoreSplitViewComponent);
  private readonly latest = new CoreLatest();

  constructor() {
    listen(
      MEMBER_INFO_CHANGED_EVENT,
      ({ userId, userBlocked, userUnblocked }) => {
        if (userBlocked || userUnblocked) {
          this.groups.forEach((group) => group.setBlocked(userId, !!userBlocked));
        }
      },
      this.siteId,
    );
  }

  /** Searches anew, or for more of one kind. */
  protected async search(text: string, type?: ResultType, done?: () => void): Promise<void> {
    const extended = this.groups.find((group) => group.type === type);
    if (extended) {
      await this.loadMore(text, extended);
      done?.();
      return;
    }

    CoreKeyboard.close();
    this.wanted = text;
    this.overtakeAll();
    this.displaySearching.set(true);
    try {
      await this.latest.run(() => this.find(text)).then((show) => show());
      this.displaySearching.set(false);
      await this.openFirst();
    } catch (error) {
      if (!(error instanceof CoreOvertakenError)) {
        this.displaySearching.set(false);
        this.failure.tell(error, { hasContent: this.displayResults() && !this.isEmpty() });
      }
    }
  }

  protected async clearSearch(): Promise<void> {
    this.overtakeAll();
    this.query = '';
    this.displaySearching.set(false);
    this.displayResults.set(false);
    const up = CoreNavigator.getRelativePathToParent('/messages/search');
    if (up) {
      await CoreNavigator.navigate(up, { reset: true });
    }
  }

  private async loadMore(text: string, group: ResultGroup): Promise<void> {
    group.loadingMore.set(true);
    try {
      await this.latest.run(() => this.find(text, group), group.type).then((show) => show());
    } catch (error) {
      if (!(error instanceof CoreOvertakenError)) {
        this.loadMoreError.update((hasFailed) => hasFailed || group === this.messages);
        this.failure.tell(error, { hasContent: true });
      }
    }
    group.loadingMore.set(false);
  }

  /** What is still on its way belongs to a former search. */
  private overtakeAll(): void {
    ['', ...this.groups.map(({ type }) => type)].forEach((topic) => this.latest.overtake(topic));
    this.failure.clear();
  }

  protected async openConversation(result: SearchResult): Promise<void> {
    this.selectedResult.set(result);
    const { conversationid, id } = result;
    await this.opener.open({ conversationId: conversationid, userId: id }, this.splitView());
  }

  /** Beside the results there is a conversation from then on. */
  private async openFirst(): Promise<void> {
    const [first] = this.groups.flatMap(({ results }) => results());
    if (first && (await this.opener.canOpenFirst(this.splitView()))) {
      await this.openConversation(first);
    }
  }

  /** Asks the site. What it answers shows when the answered function is called. */
  private async find(text: string, extended?: ResultGroup): Promise<() => void> {
    const from = extended?.results().length ?? 0;
    const { LIMIT_SEARCH, LIMIT_INITIAL_USER_SEARCH } = AddonMessagesProvider;
    const limit = extended ? LIMIT_SEARCH : LIMIT_INITIAL_USER_SEARCH;
    const [users, messages] = await Promise.all([
      extended !== this.messages
        ? AddonMessages.searchUsers(text, from, limit, this.siteId)
        : undefined,
      !extended || extended === this.messages
        ? AddonMessages.searchMessages(text, undefined, from, undefined, this.siteId)
        : undefined,
    ]);

    return () => {
      const isNew = !extended;
      this.query = text;
      this.displayResults.set(true);
      if (users && extended !== this.nonContacts) {
        this.contacts.add(users.contacts.map(fromUser), users.canLoadMoreContacts, isNew);
      }
      if (users && extended !== this.contacts) {
        this.nonContacts.add(users.nonContacts.map(fromUser), users.canLoadMoreNonContacts, isNew);
      }
      if (messages) {
        this.messages.add(messages.messages.map(fromMessage), messages.canLoadMore, isNew);
        this.loadMoreError.set(false);
      }
    };
  }
}

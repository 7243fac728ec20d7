import {
  ChangeDetectionStrategy,
  Component,
  computed,
  OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonContent } from '@ionic/angular/ion-content';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreReadFailure } from '@/services/dialogs/read-failure';
import { listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreLatest, CoreOvertakenError } from '@/services/util/latest';
import { currentLocale } from '@/services/util/numbers';
import { CoreUtils } from '@/services/util/utils';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreSearchBoxComponent } from '@/ui/search-box/search-box';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { ConversationOpener } from '../conversation-opener';
import type { AddonMessagesMember } from '../messages.contract';
import { AddonMessagesRowComponent } from '../row/row';
import { MEMBER_INFO_CHANGED_EVENT } from '../services/events';
import { AddonMessages } from '../services/messages';

const TYPES = ['online', 'offline', 'blocked', 'strangers'];
/** Where the first conversation is taken from. */
const OPENED_FIRST = ['online', 'offline', 'strangers', 'blocked'];

/** The user's contacts on sites without conversations, all at once. */
@Component({
  selector: 'page-addon-messages-contacts-35',
  templateUrl: './contacts-35-page.html',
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
    CoreEmptyBoxComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreSearchBoxComponent,
    CoreSplitViewComponent,
    IonBadge,
    IonContent,
    IonRefresher,
    IonRefresherContent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonMessagesContacts35Page implements OnInit {
  protected readonly contactTypes = signal(TYPES);
  protected readonly contacts = signal<Record<string, AddonMessagesMember[]>>({
    online: [],
    offline: [],
    strangers: [],
    search: [],
  });
  protected readonly hasContacts = signal(false);
  private readonly isRead = signal(false);
  private readonly isSearching = signal(false);
  protected readonly loaded = computed(() => this.isRead() && !this.isSearching());
  protected readonly loadingMessage = signal('');
  protected readonly failure = new CoreReadFailure('addon.messages.errorwhileretrievingcontacts');
  protected searchString = '';
  protected readonly titleOf = (type: string) => `addon.messages.type_${type}`;

  private readonly texts = {
    loading: Translate.instant('core.loading'),
    searching: Translate.instant('core.searching'),
  };
  private readonly siteId = CoreSites.getCurrentSiteId();
  /** A conversation to open at once. */
  private readonly wantedUserId =
    CoreNavigator.getRouteNumberParam('discussionUserId') ??
    CoreNavigator.getRouteNumberParam('userId');
  protected readonly opener = new ConversationOpener('/messages/contacts-35');
  private readonly latest = new CoreLatest();
  private readonly splitView = viewChild.required(CoreSplitViewComponent);

  constructor() {
    listen(
      MEMBER_INFO_CHANGED_EVENT,
      ({ contactRequestConfirmed }) => contactRequestConfirmed && void this.refreshData(),
      this.siteId,
    );
  }

  async ngOnInit(): Promise<void> {
    if (this.wantedUserId) {
      void this.gotoDiscussion(this.wantedUserId);
    }
    await this.fetchData();
    this.isRead.set(true);
    const first = OPENED_FIRST.flatMap((type) => this.contacts()[type] ?? [])[0];
    const canOpen = first && (await this.opener.canOpenFirst(this.splitView()));
    if (canOpen && !this.wantedUserId && !this.opener.hasOpen()) {
      await this.gotoDiscussion(first.id);
    }
  }

  protected async search(text: string): Promise<void> {
    CoreKeyboard.close();
    this.loadingMessage.set(this.texts.searching);
    this.isSearching.set(true);
    if (await this.find(text)) {
      this.isRead.set(true);
      this.isSearching.set(false);
    }
  }

  protected clearSearch(): void {
    this.latest.overtake();
    this.isSearching.set(false);
    this.showContacts();
  }

  private showContacts(): void {
    this.searchString = '';
    this.failure.clear();
    this.contactTypes.set(TYPES);
    this.hasContacts.set(TYPES.some((type) => this.contacts()[type]?.length));
  }

  protected async refreshData(refresher?: HTMLIonRefresherElement): Promise<void> {
    if (this.searchString) {
      await this.find(this.searchString);
    } else {
      await CoreUtils.ignoreErrors(AddonMessages.invalidateAllContactsCache(this.siteId));
      await this.fetchData();
    }
    await refresher?.complete();
  }

  protected async gotoDiscussion(userId: number): Promise<void> {
    await this.opener.open({ userId }, this.splitView());
  }

  private async fetchData(): Promise<void> {
    this.loadingMessage.set(this.texts.loading);
    try {
      const lists = Object.entries(await AddonMessages.getAllContacts(this.siteId));
      const sorted = lists.map(([type, people]) => [type, sortUsers(people)]);
      this.contacts.update((contacts) => ({ ...contacts, ...Object.fromEntries(sorted) }));
      if (!this.isSearching() && !this.searchString) {
        this.showContacts();
      }
    } catch (error) {
      this.showError(error);
    }
  }

  /** Answers false when a newer search has overtaken this one. */
  private async find(text: string): Promise<boolean> {
    try {
      const found = sortUsers(
        await this.latest.run(() => AddonMessages.searchContacts(text, this.siteId)),
      );
      this.contacts.update((contacts) => ({ ...contacts, search: found }));
      this.hasContacts.set(found.length > 0);
      this.failure.clear();
      this.searchString = text;
      this.contactTypes.set(['search']);
    } catch (error) {
      if (error instanceof CoreOvertakenError) {
        return false;
      }
      this.showError(error);
    }

    return true;
  }

  private showError(error: unknown): void {
    this.failure.tell(error, { hasContent: this.hasContacts() });
  }
}

function sortUsers(people: AddonMessagesMember[]): AddonMessagesMember[] {
  const { compare } = new Intl.Collator(currentLocale());

  return people.sort((a, b) => compare(a.fullname.toLowerCase(), b.fullname.toLowerCase()));
}

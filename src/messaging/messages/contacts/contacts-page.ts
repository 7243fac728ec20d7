import {
  ChangeDetectionStrategy,
  Component,
  computed,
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
import { IonLabel } from '@ionic/angular/ion-label';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { ConversationOpener } from '../conversation-opener';
import { AddonMessagesRowComponent } from '../row/row';
import {
  type AddonMessagesMemberChange,
  CONTACT_REQUESTS_COUNT_EVENT,
  MEMBER_INFO_CHANGED_EVENT,
} from '../services/events';
import { AddonMessages } from '../services/messages';
import { PeopleTab } from './people-tab';

type TabName = 'confirmed' | 'requests';

/** The user's contacts, and those who would like to become one. */
@Component({
  selector: 'page-addon-messages-contacts',
  templateUrl: './contacts-page.html',
  imports: [
    AddonMessagesRowComponent,
    CoreBackButton,
    CoreEmptyBoxComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreSplitViewComponent,
    IonBadge,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonLabel,
    IonRefresher,
    IonRefresherContent,
    IonSegment,
    IonSegmentButton,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonMessagesContactsPage implements OnInit {
  private readonly siteId = CoreSites.getCurrentSiteId();
  protected readonly opener = new ConversationOpener('/messages/contacts');
  private readonly splitView = viewChild.required(CoreSplitViewComponent);

  private readonly tabs = {
    confirmed: new PeopleTab(
      'addon.messages.nocontactsgetstarted',
      () => AddonMessages.invalidateUserContacts(this.siteId),
      async (limitFrom) => {
        const { contacts, canLoadMore } = await AddonMessages.getUserContacts(
          limitFrom,
          this.siteId,
        );
        return { people: contacts, canLoadMore };
      },
    ),
    requests: new PeopleTab(
      'addon.messages.nocontactrequests',
      () => AddonMessages.invalidateContactRequestsCache(this.siteId),
      async (limitFrom) => {
        const { requests, canLoadMore } = await AddonMessages.getContactRequests(
          limitFrom,
          this.siteId,
        );
        return { people: requests, canLoadMore };
      },
    ),
  };
  protected readonly selected = signal<TabName>('confirmed');
  protected readonly tab = computed(() => this.tabs[this.selected()]);
  protected readonly requestsBadge = signal('');

  constructor() {
    listen(
      CONTACT_REQUESTS_COUNT_EVENT,
      ({ count }) => this.requestsBadge.set(count > 0 ? String(count) : ''),
      this.siteId,
    );
    listen(MEMBER_INFO_CHANGED_EVENT, (change) => this.follow(change), this.siteId);
  }

  async ngOnInit(): Promise<void> {
    void this.countRequests();
    await this.initialise();
  }

  protected async selectTab(name: unknown): Promise<void> {
    if (name === 'confirmed' || name === 'requests') {
      this.selected.set(name);
      if (!this.tab().loaded()) {
        await this.initialise();
      }
    }
  }

  protected async refreshData(refresher: HTMLIonRefresherElement): Promise<void> {
    if (this.selected() === 'requests') {
      void this.countRequests();
    }
    await this.tab().fetch(true);
    await refresher.complete();
  }

  protected async loadMore(done: () => void): Promise<void> {
    await this.tab().fetch(false);
    done();
  }

  protected async selectUser(userId: number): Promise<void> {
    const { isWide } = this.splitView();
    if (!isWide || !this.opener.isOpen({ userId })) {
      await this.opener.open({ userId }, { isWide });
    }
  }

  protected async gotoSearch(): Promise<void> {
    await CoreNavigator.navigateToSitePath('/messages/search');
  }

  /** The first load of the tab shown. Beside the list there is a conversation from then on. */
  private async initialise(): Promise<void> {
    const tab = this.tab();
    if (tab.isInitialising) {
      return;
    }
    tab.isInitialising = true;
    await tab.fetch(false);
    tab.isInitialising = false;
    tab.loaded.set(true);
    const [first] = tab.people();
    // An address may name a conversation, which then stays.
    const canOpen = first && (await this.opener.canOpenFirst(this.splitView()));
    const isFree = tab === this.tabs.requests || !this.opener.hasOpen();
    if (canOpen && isFree && tab === this.tab()) {
      await this.selectUser(first.id);
    }
  }

  private countRequests(): Promise<unknown> {
    return CoreUtils.ignoreErrors(AddonMessages.refreshContactRequestsCount(this.siteId));
  }

  private follow(change: AddonMessagesMemberChange): void {
    const { userId, userBlocked, userUnblocked, contactRemoved } = change;
    const { contactRequestConfirmed, contactRequestDeclined } = change;
    if (userBlocked || userUnblocked) {
      this.tabs.confirmed.setBlocked(userId, !!userBlocked);
    } else if (contactRemoved) {
      this.tabs.confirmed.remove(userId);
    } else if (contactRequestConfirmed) {
      void this.tabs.confirmed.fetch(true);
    }
    if (contactRequestConfirmed || contactRequestDeclined) {
      this.tabs.requests.remove(userId);
      void this.countRequests();
    }
  }
}

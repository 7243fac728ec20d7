import { ChangeDetectionStrategy, Component, Input, OnInit, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreReadFailure } from '@/services/dialogs/read-failure';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreSites } from '@/services/sites/sites';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { AddonMessagesGroupPictureComponent } from '../group-picture';
import type { AddonMessagesConversation, AddonMessagesMember } from '../messages.contract';
import { AddonMessages } from '../services/messages';

/** A group and its members. It closes with the id of the member who was chosen. */
@Component({
  selector: 'page-addon-messages-conversation-info',
  templateUrl: './conversation-info.html',
  styles: `
    .group {
      --core-avatar-size: 88px;

      padding: var(--space-6);
      text-align: center;
    }
    h2 {
      margin: var(--space-3) 0 0;
      font-size: var(--text-title);
    }
    p {
      margin: var(--space-1) 0 0;
      color: var(--text-quiet);
    }
    addon-messages-group-picture {
      display: inline-block;
    }
  `,
  imports: [
    AddonMessagesGroupPictureComponent,
    CoreFormatTextComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreUserAvatarComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonMessagesConversationInfoComponent implements OnInit {
  // The kit sets this field itself, so it can't be a signal.
  @Input({ required: true }) conversationId!: number;

  protected readonly conversation = signal<AddonMessagesConversation | undefined>(undefined);
  protected readonly members = signal<AddonMessagesMember[]>([]);
  protected readonly failure = new CoreReadFailure('addon.messages.errorgettingmembers');
  protected readonly loaded = signal(false);
  protected readonly canLoadMore = signal(false);
  protected readonly loadMoreError = signal(false);

  private readonly siteId = CoreSites.getCurrentSiteId();

  async ngOnInit(): Promise<void> {
    await this.fetchData();
    this.loaded.set(true);
  }

  async loadMoreMembers(done: () => void): Promise<void> {
    try {
      await this.fetchMembers(true);
    } catch (error) {
      this.loadMoreError.set(true);
      this.showError(error);
    } finally {
      done();
    }
  }

  async refreshData(refresher: HTMLIonRefresherElement): Promise<void> {
    const id = this.conversationId;
    await Promise.all([
      AddonMessages.invalidateConversation(id, this.siteId),
      AddonMessages.invalidateConversationMembers(id, this.siteId),
    ]);
    await this.fetchData();
    await refresher.complete();
  }

  async closeModal(userId?: number): Promise<void> {
    await UiModals.dismiss(userId);
  }

  protected async fetchData(): Promise<void> {
    const options = { siteId: this.siteId };
    try {
      this.conversation.set(await AddonMessages.getConversation(this.conversationId, options));
      await this.fetchMembers();
      this.failure.clear();
    } catch (error) {
      this.showError(error);
    }
  }

  private async fetchMembers(isMore = false): Promise<void> {
    this.loadMoreError.set(false);
    const known = isMore ? this.members() : [];
    const { members, canLoadMore } = await AddonMessages.getConversationMembers(
      this.conversationId,
      known.length,
      this.siteId,
    );
    this.members.set([...known, ...members]);
    this.canLoadMore.set(canLoadMore);
  }

  private showError(error: unknown): void {
    this.failure.tell(error, { hasContent: this.members().length > 0 });
  }
}

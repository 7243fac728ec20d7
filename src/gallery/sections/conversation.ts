import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';

import { CoreSites } from '@/services/sites/sites';
import { type CoreMessageData, CoreMessageComponent } from '@/ui/message/message';
import type { CoreUserAvatarUser } from '@/ui/user/person';

interface Entry extends CoreMessageData {
  user: CoreUserAvatarUser;
  text: string;
}

/** Bubbles of other people and one's own, sent or not. */
@Component({
  selector: 'gallery-conversation',
  template: `
    <div class="conversation">
      @for (entry of entries; track entry) {
        <core-message
          [message]="entry"
          [user]="entry.user"
          [text]="entry.text"
          [time]="1750000000000 + $index * 95000"
          [showDelete]="deletes"
          (onDeleteMessage)="entry.deleted = true"
          (onUndoDeleteMessage)="entry.deleted = false"
        />
      }
    </div>
    <ion-button fill="outline" (click)="deletes = !deletes">Delete messages</ion-button>
  `,
  styles: '.conversation { padding-block: var(--space-4); background: var(--ground); }',
  imports: [CoreMessageComponent, IonButton],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryConversationComponent {
  deletes = false;

  private readonly siti = { id: 9007, fullname: 'Siti Rahmawati' };
  private readonly me = { id: CoreSites.getCurrentSiteUserId(), fullname: 'Budi Santoso' };

  readonly entries: Entry[] = [
    {
      user: this.siti,
      showUserData: true,
      text: '<p>Has anybody found the <b>second source</b> for the essay?</p>',
    },
    {
      user: this.siti,
      showTail: true,
      delete: false,
      text: 'I only have this one: https://perpustakaan.example/katalog/sejarah-pelabuhan-sunda-kelapa-1860-1900',
    },
    { user: this.me, text: 'Yes &amp; it is in the library.' },
    { user: this.me, showTail: true, pending: true, text: 'I can bring it tomorrow.' },
    { user: this.siti, showTail: true, deleted: true, text: 'Never mind.' },
  ];
}

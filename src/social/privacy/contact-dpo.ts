import { ChangeDetectionStrategy, Component, OnInit, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreSites } from '@/services/sites/sites';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { CoreDataPrivacy } from './privacy';
import { CoreDataPrivacyFormComponent, sendPrivacyForm } from './privacy-form';

/** Where somebody writes to the site's data protection officer. Closes with true once it was sent. */
@Component({
  selector: 'core-data-privacy-contact-dpo',
  template: `
    <core-data-privacy-form
      heading="core.dataprivacy.contactdataprotectionofficer"
      [canSend]="!!message().trim()"
      (send)="send()"
    >
      <form name="contactDPO" (submit)="$event.preventDefault(); send()">
        @if (email()) {
          <h2>{{ 'core.dataprivacy.replyto' | translate }}</h2>
          <p>{{ email() }}</p>
        }
        <ion-textarea
          name="message"
          fill="outline"
          labelPlacement="stacked"
          required
          [rows]="5"
          [label]="'core.dataprivacy.message' | translate"
          [ngModel]="message()"
          (ngModelChange)="message.set($event)"
        />
      </form>
    </core-data-privacy-form>
  `,
  imports: [CoreDataPrivacyFormComponent, FormsModule, IonTextarea, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreDataPrivacyContactDPOComponent implements OnInit {
  readonly email = signal('');
  readonly message = signal('');

  private readonly id = crypto.randomUUID();

  async ngOnInit(): Promise<void> {
    const profile = CoreUser.getProfile(CoreSites.getCurrentSiteUserId());
    this.email.set((await CoreUtils.ignoreErrors(profile))?.email ?? '');
  }

  protected async send(): Promise<void> {
    if (this.message().trim()) {
      await sendPrivacyForm(() => CoreDataPrivacy.contactDPO(this.message(), this.id));
    }
  }
}

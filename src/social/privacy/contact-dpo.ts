import { ChangeDetectionStrategy, Component, OnInit, signal } from '@angular/core';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreSites } from '@/services/sites/sites';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { field } from '@/ui/item-editor/field';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreDataPrivacy, MESSAGE } from './privacy';
import { CoreDataPrivacyFormComponent, SENT_AT_ONCE, sendAtOnce } from './privacy-form';

/** Where somebody writes to the site's data protection officer. Closes with true once it was sent. */
@Component({
  selector: 'core-data-privacy-contact-dpo',
  template: `
    <core-data-privacy-form
      heading="core.dataprivacy.contactdataprotectionofficer"
      [editor]="editor"
      [canSend]="!!editor.input().message.trim()"
    >
      @if (email()) {
        <div>
          <h2>{{ 'core.dataprivacy.replyto' | translate }}</h2>
          <p>{{ email() }}</p>
        </div>
      }
      <ion-textarea
        name="message"
        fill="outline"
        labelPlacement="stacked"
        required
        [formControl]="form.controls.message"
        [rows]="5"
        [label]="'core.dataprivacy.message' | translate"
      />
    </core-data-privacy-form>
  `,
  imports: [CoreDataPrivacyFormComponent, IonTextarea, ReactiveFormsModule, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreDataPrivacyContactDPOComponent implements OnInit {
  protected readonly email = signal('');
  protected readonly form = new FormGroup({ message: field('') });
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: MESSAGE,
    sync: SENT_AT_ONCE,
    fill: (data) => data,
    save: (id, { message }) => sendAtOnce(() => CoreDataPrivacy.contactDPO(message, id)),
  });

  async ngOnInit(): Promise<void> {
    const profile = CoreUser.getProfile(CoreSites.getCurrentSiteUserId());
    this.email.set((await CoreUtils.ignoreErrors(profile))?.email ?? '');
  }
}

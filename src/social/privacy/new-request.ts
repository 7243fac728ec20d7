import { ChangeDetectionStrategy, Component, Input, OnInit, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';
import { CoreDataPrivacy, CoreDataPrivacyProvider } from './privacy';
import { CoreDataPrivacyFormComponent, sendPrivacyForm } from './privacy-form';
import type { CoreDataPrivacyAccessInfo } from './privacy.contract';

const { DATAREQUEST_TYPE_EXPORT: EXPORT, DATAREQUEST_TYPE_DELETE: DELETE } =
  CoreDataPrivacyProvider;

/** Asks the site for somebody's own data, or to delete them. Closes with true once the site has it. */
@Component({
  selector: 'core-data-privacy-new-request',
  template: `
    <core-data-privacy-form
      heading="core.dataprivacy.createnewdatarequest"
      [canSend]="!!type()"
      (send)="send()"
    >
      <form name="newRequest" (submit)="$event.preventDefault(); send()">
        <h2 [core-mark-required]="true">{{ 'core.dataprivacy.requesttype' | translate }}</h2>
        <p>{{ 'core.dataprivacy.requesttype_help' | translate }}</p>
        <ion-radio-group
          name="type"
          [attr.aria-label]="'core.dataprivacy.requesttype' | translate"
          [ngModel]="type()"
          (ngModelChange)="type.set($event)"
        >
          @for (choice of choices; track choice.type) {
            <ion-item lines="none">
              <ion-radio [value]="choice.type" justify="start" labelPlacement="end">
                {{ choice.text | translate }}
              </ion-radio>
            </ion-item>
          }
        </ion-radio-group>
        <ion-textarea
          name="message"
          fill="outline"
          labelPlacement="stacked"
          [rows]="5"
          [label]="'core.dataprivacy.requestcomments' | translate"
          [ngModel]="message()"
          (ngModelChange)="message.set($event)"
        />
      </form>
    </core-data-privacy-form>
  `,
  imports: [
    CoreDataPrivacyFormComponent,
    CoreMarkRequiredComponent,
    FormsModule,
    IonItem,
    IonRadio,
    IonRadioGroup,
    IonTextarea,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreDataPrivacyNewRequestComponent implements OnInit {
  @Input() accessInfo?: CoreDataPrivacyAccessInfo;
  /** The type that is chosen at first. */
  @Input() createType?: number;

  readonly type = signal(EXPORT);
  readonly message = signal('');

  protected choices: { type: number; text: string }[] = [];
  private readonly id = crypto.randomUUID();

  ngOnInit(): void {
    const access = this.accessInfo;
    if (!access) {
      void UiModals.dismiss();
      return;
    }
    this.choices = [
      ...(access.cancreatedatadownloadrequest
        ? [{ type: EXPORT, text: 'core.dataprivacy.requesttypeexport' }]
        : []),
      ...(access.cancreatedatadeletionrequest
        ? [{ type: DELETE, text: 'core.dataprivacy.requesttypedelete' }]
        : []),
    ];
    const wanted = this.choices.find(({ type }) => type === this.createType);
    this.type.set((wanted ?? this.choices[0])?.type ?? EXPORT);
  }

  protected async send(): Promise<void> {
    await sendPrivacyForm(() =>
      CoreDataPrivacy.createDataRequest(this.type(), this.message(), this.id),
    );
  }
}

import { ChangeDetectionStrategy, Component, Input, OnInit } from '@angular/core';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';
import { field } from '@/ui/item-editor/field';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreDataPrivacy, CoreDataPrivacyProvider, NEW_REQUEST } from './privacy';
import { CoreDataPrivacyFormComponent, SENT_AT_ONCE, sendAtOnce } from './privacy-form';
import type { CoreDataPrivacyAccessInfo } from './privacy.contract';

const { DATAREQUEST_TYPE_EXPORT: EXPORT, DATAREQUEST_TYPE_DELETE: DELETE } =
  CoreDataPrivacyProvider;

/** Asks the site for somebody's own data, or to delete them. Closes with true once the site has it. */
@Component({
  selector: 'core-data-privacy-new-request',
  template: `
    <core-data-privacy-form
      heading="core.dataprivacy.createnewdatarequest"
      [editor]="editor"
      [canSend]="isOffered(editor.input().type)"
    >
      <div>
        <h2 [core-mark-required]="true">{{ 'core.dataprivacy.wantedtype' | translate }}</h2>
        <p>{{ 'core.dataprivacy.requesttype_help' | translate }}</p>
        <ion-radio-group
          name="type"
          [attr.aria-label]="'core.dataprivacy.wantedtype' | translate"
          [formControl]="form.controls.type"
        >
          @for (choice of choices; track choice.type) {
            <ion-item lines="none">
              <ion-radio [value]="choice.type" justify="start" labelPlacement="end">
                {{ choice.text | translate }}
              </ion-radio>
            </ion-item>
          }
        </ion-radio-group>
      </div>
      <ion-textarea
        name="message"
        fill="outline"
        labelPlacement="stacked"
        [formControl]="form.controls.message"
        [rows]="5"
        [label]="'core.dataprivacy.requestcomments' | translate"
      />
    </core-data-privacy-form>
  `,
  imports: [
    CoreDataPrivacyFormComponent,
    CoreMarkRequiredComponent,
    IonItem,
    IonRadio,
    IonRadioGroup,
    IonTextarea,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreDataPrivacyNewRequestComponent implements OnInit {
  @Input() accessInfo?: CoreDataPrivacyAccessInfo;
  /** The type that is chosen at first. */
  @Input() createType?: number;

  protected choices: { type: number; text: string }[] = [];
  protected readonly form = new FormGroup({ type: field(EXPORT), message: field('') });
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: NEW_REQUEST,
    sync: SENT_AT_ONCE,
    fill: ({ type, comments }) => ({ type, message: comments }),
    save: (id, { type, message }) =>
      sendAtOnce(() => CoreDataPrivacy.createDataRequest(type, message, id)),
  });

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
    this.form.patchValue({ type: (wanted ?? this.choices[0])?.type ?? EXPORT });
  }

  protected isOffered(type: number): boolean {
    return this.choices.some((choice) => choice.type === type);
  }
}

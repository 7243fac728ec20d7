import { ChangeDetectionStrategy, Component, Input, type OnInit } from '@angular/core';
import { NgComponentOutlet } from '@angular/common';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';
import type { AddonModDataChoice } from '../data-service';
import {
  type AddonModDataField,
  type AddonModDataOrder,
  type AddonModDataRecord,
  type AddonModDataSearch,
  DATA_SORT,
} from '../data.contract';
import { AddonModDataFieldsDelegate } from '../fields/kinds';
import { TEXT } from '../fields/text';

/** Asks what to look for in a database, and how to sort what is found. Closes with that. */
@Component({
  selector: 'addon-mod-data-search-form',
  templateUrl: './search-form.html',
  styles: `
    form {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--space-4);
      max-width: var(--reading-width);
      margin-inline: auto;
      padding: var(--space-4);
    }
  `,
  imports: [
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonInput,
    IonSelect,
    IonSelectOption,
    IonTitle,
    IonToolbar,
    NgComponentOutlet,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'ion-page' },
})
export class AddonModDataSearchFormComponent implements OnInit {
  @Input({ required: true }) database!: AddonModDataRecord;
  @Input({ required: true }) choice!: AddonModDataChoice;

  protected readonly form = new FormGroup({
    text: new FormControl('', { nonNullable: true }),
    author: new FormControl('', { nonNullable: true }),
    sort: new FormControl(0, { nonNullable: true }),
    order: new FormControl<AddonModDataOrder['order']>('DESC', { nonNullable: true }),
  });
  protected fields: { input: typeof TEXT.input; inputs: Record<string, unknown> }[] = [];
  protected readonly sorts = [
    { id: DATA_SORT.timeadded, name: 'addon.mod_data.timeadded' },
    { id: DATA_SORT.timemodified, name: 'addon.mod_data.timemodified' },
    { id: DATA_SORT.author, name: 'addon.mod_data.author' },
  ];

  private controls: { id: number; control: FormControl<string | string[]> }[] = [];

  ngOnInit(): void {
    const { search, sort, order } = this.choice;
    this.form.patchValue({ text: search?.text ?? '', author: search?.author ?? '', sort, order });
    for (const field of this.database.fields) {
      this.addField(field, search?.fields[field.id]);
    }
  }

  protected search(): void {
    const { text, author, sort, order } = this.form.getRawValue();
    const fields = Object.fromEntries(
      this.controls
        .filter(({ control }) => control.value?.length)
        .map(({ id, control }) => [id, control.value]),
    );
    const hasSearch = text.trim() || author.trim() || Object.keys(fields).length;
    const search: AddonModDataSearch | undefined = hasSearch ? { text, author, fields } : undefined;
    void UiModals.dismiss({ search, sort, order });
  }

  protected close(): void {
    void UiModals.dismiss();
  }

  private addField(field: AddonModDataField, wanted?: string | string[]): void {
    const kind = AddonModDataFieldsDelegate.getKind(field.type);
    if (!kind || field.type === 'file') {
      return;
    }
    const empty = kind.isChosen ? (kind.empty as string | string[]) : '';
    const control = new FormControl(wanted ?? empty, { nonNullable: true });
    this.controls.push({ id: field.id, control });
    this.fields.push({
      input: (kind.isChosen ? kind.input : TEXT.input) as typeof TEXT.input,
      inputs: { field, control, database: this.database, isSearch: true },
    });
  }
}

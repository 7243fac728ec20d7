import { ChangeDetectionStrategy, Component } from '@angular/core';
import { FormControl, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonSelectOption } from '@ionic/angular/ion-select-option';

import type { CoreGroupInfo } from '@/services/course/groups';
import { CoreForms } from '@/services/util/forms';
import { CoreSearchbarNamesDirective } from '@/ui/directives/searchbar-names';
import { CoreButtonWithSpinnerComponent } from '@/ui/form-controls/button-with-spinner';
import { CoreComboboxComponent } from '@/ui/form-controls/combobox';
import { CoreDateTimeComponent } from '@/ui/form-controls/date-time';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreSearchBoxComponent } from '@/ui/search-box/search-box';
import { CoreSendMessageFormComponent } from '@/ui/send-message-form/send-message-form';
import { CoreChronoComponent } from '@/ui/timer/chrono';
import { CoreTimerComponent } from '@/ui/timer/timer';

/** What people fill in, choose, search and send with, and the clocks. */
@Component({
  selector: 'gallery-controls',
  templateUrl: './controls.html',
  styles: `
    h2 {
      margin-block: var(--space-8) var(--space-3);
    }
    .group {
      display: grid;
      gap: var(--space-4);
      max-width: 28rem;
    }
  `,
  imports: [
    CoreButtonWithSpinnerComponent,
    CoreChronoComponent,
    CoreComboboxComponent,
    CoreDateTimeComponent,
    CoreFormatDatePipe,
    CoreGroupSelectorComponent,
    CoreInputErrorsComponent,
    CoreMarkRequiredComponent,
    CoreSearchBoxComponent,
    CoreSearchbarNamesDirective,
    CoreSendMessageFormComponent,
    CoreTimerComponent,
    CoreFormatTextComponent,
    IonButton,
    IonCheckbox,
    IonInput,
    IonItem,
    IonLabel,
    IonRadio,
    IonRadioGroup,
    IonSearchbar,
    IonSelectOption,
    ReactiveFormsModule,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryControlsComponent {
  readonly email = new FormControl('siti@', [Validators.required, Validators.email]);
  readonly audience = new FormControl('site');
  readonly due = new FormControl<string | null>('2026-03-05T09:30:00');
  readonly soon = Date.now() / 1000 + 754;
  readonly groups: CoreGroupInfo = {
    groups: [
      { id: 0, name: 'All participants' },
      { id: 3, name: 'Kelas 10A' },
      { id: 4, name: 'Kelas 10B' },
    ],
    separateGroups: true,
    visibleGroups: false,
    defaultGroupId: 0,
  };
  readonly answers = [
    'Its roots keep the salt out: <em>Rhizophora</em>',
    'It sweats the salt out through its leaves, on which you can see the crystals on a dry day: <em>Avicennia</em>',
  ];
  group = 3;
  filter = 'inprogress';
  isSaving = true;
  isRunning = false;
  message = '';
  said: string[] = [];

  constructor() {
    this.email.markAsDirty();
  }

  read(form: HTMLFormElement): void {
    this.say(JSON.stringify(CoreForms.getDataFromForm(form)));
  }

  say(text: string): void {
    this.said.push(text);
  }
}

import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { type FormControl, ReactiveFormsModule } from '@angular/forms';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';

export interface Choice {
  id: number;
  name: string;
}

/** What an event belongs to, such as its course. */
@Component({
  selector: 'addon-calendar-choice',
  template: `
    <ion-select
      fill="outline"
      labelPlacement="stacked"
      interface="action-sheet"
      [formControl]="control()"
      [placeholder]="'core.noselection' | translate"
      [cancelText]="'core.cancel' | translate"
      [interfaceOptions]="{ header: label() }"
    >
      <span slot="label" core-mark-required>{{ label() }}</span>
      @for (choice of choices(); track choice.id) {
        <ion-select-option [value]="choice.id">{{ choice.name }}</ion-select-option>
      }
    </ion-select>
  `,
  imports: [
    CoreMarkRequiredComponent,
    IonSelect,
    IonSelectOption,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonCalendarChoiceComponent {
  readonly control = input.required<FormControl>();
  readonly label = input.required<string>();
  readonly choices = input.required<Choice[]>();
}

import { ChangeDetectionStrategy, Component, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';

/** Where somebody agrees to a policy, or declines one that leaves the choice. */
@Component({
  selector: 'core-policy-agreement',
  template: `
    @if (optional()) {
      <ion-radio-group [attr.aria-label]="name()" [(ngModel)]="answer">
        <ion-radio [value]="1" justify="start" labelPlacement="end">
          {{ 'core.policy.havereadandagreepolicy' | translate: { policyname: name() } }}
        </ion-radio>
        <ion-radio [value]="0" justify="start" labelPlacement="end">
          {{ 'core.policy.idontagree' | translate: { $a: name() } }}
        </ion-radio>
      </ion-radio-group>
    } @else {
      <ion-checkbox
        justify="start"
        labelPlacement="end"
        [ngModel]="answer() === 1"
        (ngModelChange)="answer.set($event ? 1 : undefined)"
      >
        <span [core-mark-required]="true">
          {{ text() || ('core.policy.havereadandagreepolicy' | translate: { policyname: name() }) }}
        </span>
      </ion-checkbox>
    }
    <core-input-errors
      [errorText]="isMissing() ? ('core.policy.mustagreetocontinue' | translate) : null"
    />
  `,
  styles: `
    :host {
      display: block;
      padding-block: var(--space-3);
    }
    ion-radio {
      display: block;
      padding-block: var(--space-3);
    }
    ion-checkbox::part(label),
    ion-radio::part(label) {
      white-space: normal;
    }
  `,
  imports: [
    CoreInputErrorsComponent,
    CoreMarkRequiredComponent,
    FormsModule,
    IonCheckbox,
    IonRadio,
    IonRadioGroup,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CorePolicyAgreementComponent {
  readonly name = input('');
  readonly optional = input(false);
  /** What somebody agrees to, where it isn't a policy with a name. */
  readonly text = input('');
  /** Says that an answer is needed. */
  readonly isMissing = input(false);
  /** 1 for yes, 0 for no. */
  readonly answer = model<number | undefined>();
}

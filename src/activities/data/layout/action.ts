import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

export type AddonModDataAction = 'more' | 'edit' | 'delete' | 'approve' | 'disapprove';

const LOOKS: Record<AddonModDataAction, { icon: string; label: string }> = {
  more: { icon: 'fas-chevron-right', label: 'addon.mod_data.more' },
  edit: { icon: 'fas-pen', label: 'core.edit' },
  delete: { icon: 'fas-trash', label: 'core.delete' },
  approve: { icon: 'fas-check', label: 'addon.mod_data.approve' },
  disapprove: { icon: 'fas-rotate-left', label: 'addon.mod_data.disapprove' },
};

/** A button in a layout, for what people can do with the entry. */
@Component({
  selector: 'addon-mod-data-action',
  template: `
    <ion-button
      fill="clear"
      [attr.aria-label]="(looks[action()].label | translate) + (entry() && ': ' + entry())"
      (click)="pressed.emit()"
    >
      <ion-icon slot="icon-only" [name]="looks[action()].icon" aria-hidden="true" />
    </ion-button>
  `,
  imports: [IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class]': 'action()' },
})
export class AddonModDataActionComponent {
  readonly action = input.required<AddonModDataAction>();
  /** What tells the entry from others, for screen readers. */
  readonly entry = input('');

  readonly pressed = output();

  protected readonly looks = LOOKS;
}

import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

/** Opens the filter of the calendar, and shows whether it leaves anything out. */
@Component({
  selector: 'addon-calendar-filter-button',
  template: `
    <ion-button
      fill="clear"
      [attr.aria-label]="(isActive() ? 'addon.calendar.filteractive' : 'core.filter') | translate"
    >
      <ion-icon slot="icon-only" name="fas-filter" aria-hidden="true" />
    </ion-button>
  `,
  styles: `
    :host(.is-active) {
      position: relative;

      &::after {
        content: '';
        position: absolute;
        inset-block-start: var(--space-2);
        inset-inline-end: var(--space-2);
        width: 10px;
        height: 10px;
        border: 2px solid var(--surface);
        border-radius: 50%;
        background: var(--primary);
        pointer-events: none;
      }
    }
  `,
  imports: [IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.is-active]': 'isActive()' },
})
export class AddonCalendarFilterButtonComponent {
  readonly isActive = input(false);
}

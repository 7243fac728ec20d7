import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

interface EntryWithBadge {
  showBadge?: boolean;
  badge?: string;
  badgeA11yText?: string;
  loading?: boolean;
}

/** How much waits behind an entry of a menu. Handlers change their entries in place. */
@Component({
  selector: 'core-entry-badge',
  template: `
    @if (entry().showBadge) {
      @if (entry().loading) {
        <ion-spinner [attr.aria-label]="'core.loading' | translate" />
      } @else if (entry().badge) {
        <!-- The text of a hidden badge would still be part of the name of its tab. -->
        <ion-badge dir="ltr"
          ><span aria-hidden="true">{{ entry().badge }}</span></ion-badge
        >
        @if (entry().badgeA11yText; as text) {
          <span class="sr-only">{{ text | translate: { $a: entry().badge } }}</span>
        }
      }
    }
  `,
  imports: [IonBadge, IonSpinner, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreEntryBadgeComponent {
  readonly entry = input.required<EntryWithBadge>();
}

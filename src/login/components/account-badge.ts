import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';

/** How much is unread in an account, and whether something of it isn't sent, in lists of accounts. */
@Component({
  selector: 'core-login-account-badge',
  template: `
    @if (hasUnsent()) {
      <core-not-sent />
    }
    @if (count(); as number) {
      <ion-badge>
        <span aria-hidden="true">{{ number }}</span>
        <span class="sr-only">
          {{ 'core.login.sitebadgedescription' | translate: { count: number } }}
        </span>
      </ion-badge>
    }
  `,
  imports: [CoreNotSentComponent, IonBadge, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreLoginAccountBadgeComponent {
  readonly count = input(0);
  readonly hasUnsent = input(false);
}

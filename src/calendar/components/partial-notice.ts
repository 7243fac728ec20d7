import { ChangeDetectionStrategy, Component, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNoticeComponent } from '@/ui/notice/notice';

/** Tells that more may be planned than one sees, as the site couldn't be asked. */
@Component({
  selector: 'addon-calendar-partial-notice',
  template: `
    <core-notice icon="fas-triangle-exclamation" kind="warning" role="status">
      {{ 'addon.calendar.onlyunsent' | translate }}
      <ion-button fill="clear" (click)="tryAgain.emit()">
        {{ 'core.tryagain' | translate }}
      </ion-button>
    </core-notice>
  `,
  styles: `
    :host {
      display: block;
      padding: var(--space-3) var(--space-4);
    }
  `,
  imports: [CoreNoticeComponent, IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonCalendarPartialNoticeComponent {
  readonly tryAgain = output();
}

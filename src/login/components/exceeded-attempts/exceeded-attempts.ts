import { ChangeDetectionStrategy, Component, input, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreSupport } from '@/services/dialogs/support';
import type { CoreSupportConfig } from '@/services/errors/errors';
import { CoreNoticeComponent } from '@/ui/notice/notice';

/** Says what to do after too many attempts, and leads to the site's support. The message stands inside it. */
@Component({
  selector: 'core-login-exceeded-attempts',
  templateUrl: './exceeded-attempts.html',
  styles: ':host { display: block }',
  imports: [CoreNoticeComponent, IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { role: 'alert' },
})
export class CoreLoginExceededAttemptsComponent implements OnInit {
  readonly supportConfig = input.required<CoreSupportConfig>();
  readonly supportSubject = input<string>();

  protected canContactSupport = false;

  ngOnInit(): void {
    this.canContactSupport = this.supportConfig().canContactSupport();
  }

  protected async contactSupport(): Promise<void> {
    try {
      await CoreSupport.contact({
        supportConfig: this.supportConfig(),
        subject: this.supportSubject(),
      });
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }
}

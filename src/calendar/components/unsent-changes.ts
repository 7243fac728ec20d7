import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CoreKeptUntilComponent } from '@/ui/not-sent/kept-until';
import { CoreWaitingTextPipe } from '@/ui/not-sent/waiting-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import type { AddonCalendarRefusedChange } from '../services/offline';

/** Tells that changes wait on this device, and which of them the site has refused. */
@Component({
  selector: 'addon-calendar-unsent-changes',
  template: `
    @for (event of refused(); track event) {
      <core-notice icon="fas-triangle-exclamation" kind="warning" role="alert">
        <strong>{{ event.name }}</strong><br />
        {{ 'addon.calendar.refused' | translate: { $a: event.problem } }}
        <ion-button fill="clear" (click)="opened.emit(event.id)">
          {{ 'core.view' | translate }}
        </ion-button>
        <ion-button fill="clear" (click)="send.emit()">
          {{ 'core.tryagain' | translate }}
        </ion-button>
      </core-notice>
    }
    @if (waits()) {
      <core-notice icon="fas-arrows-rotate" kind="info" role="status">
        {{ 'core.hasdatatosync' | coreWaitingText | translate }}
        @if (isOnline) {
          <ion-button fill="clear" (click)="send.emit()">
            {{ 'core.settings.synchronizenow' | translate }}
          </ion-button>
        }
      </core-notice>
    }
    @if (waits() || refused().length) {
      <core-kept-until />
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--space-3);
      padding: var(--space-3) var(--space-4) 0;
    }
  `,
  imports: [
    CoreKeptUntilComponent,
    CoreNoticeComponent,
    CoreWaitingTextPipe,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonCalendarUnsentChangesComponent {
  readonly refused = input<AddonCalendarRefusedChange[]>([]);
  /** Whether anything waits that wasn't refused. */
  readonly waits = input(false, { transform: booleanAttribute });
  /** The id of an event that somebody wants to see. */
  readonly opened = output<number>();
  readonly send = output();

  protected get isOnline(): boolean {
    return CoreNetwork.isOnline();
  }
}

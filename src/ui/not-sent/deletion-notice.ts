import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNoticeComponent } from '../notice/notice';

/** Says on the screen of an item that it waits to be deleted, or why the site has refused that. People can keep it. */
@Component({
  selector: 'core-deletion-notice',
  template: `
    @if (of(); as deletion) {
      <core-notice icon="fas-trash" kind="warning" role="status">
        {{
          deletion.problem
            ? ('core.course.workrefused' | translate: { $a: deletion.problem })
            : ('core.deletedoffline' | translate)
        }}
        <ion-button fill="clear" (click)="restore.emit()">
          {{ 'core.restore' | translate }}
        </ion-button>
      </core-notice>
    }
  `,
  styles: `
    core-notice {
      margin-block-end: var(--space-4);
    }
  `,
  imports: [CoreNoticeComponent, IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreDeletionNoticeComponent {
  /** The deletion of the item; nothing while it has none. */
  readonly of = input<{ problem?: string | null }>();

  readonly restore = output();
}

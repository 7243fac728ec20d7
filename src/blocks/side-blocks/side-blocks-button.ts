import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreFabComponent } from '@/ui/fab/fab';
import { openSideBlocks } from './open-side-blocks';

/** Opens the blocks beside a page. It stands in the page's content, in the slot "fixed". */
@Component({
  selector: 'core-block-side-blocks-button',
  template: `
    <core-fab>
      <ion-fab-button
        color="light"
        aria-haspopup="dialog"
        [attr.aria-label]="'core.block.opendrawerblocks' | translate"
        (click)="openBlocks()"
      >
        <ion-icon name="fas-table-cells-large" aria-hidden="true" />
      </ion-fab-button>
    </core-fab>
  `,
  styles: ':host { position: absolute; inset-inline-end: 0; inset-block-end: 0; z-index: 10 }',
  imports: [CoreFabComponent, IonFabButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreBlockSideBlocksButtonComponent {
  /** "course" for the blocks of a course, "user" for those of the person's own pages. */
  readonly contextLevel = input.required<string>();
  /** The id of the course or of the person. */
  readonly instanceId = input.required<number>();
  /** Which of the person's pages; the dashboard when absent. */
  readonly myDashboardPage = input<string>();

  protected async openBlocks(): Promise<void> {
    await openSideBlocks({
      contextLevel: this.contextLevel(),
      instanceId: this.instanceId(),
      myDashboardPage: this.myDashboardPage(),
    });
  }
}

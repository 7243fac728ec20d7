import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreItemEditor } from './item-editor';

/** At the end of the form of an item: the button that saves it, and one that gives up what waits on this device. */
@Component({
  selector: 'core-item-buttons',
  template: `
    @if (editor().canDiscard()) {
      <ion-button fill="clear" color="danger" (click)="discard.emit()">
        {{ 'core.course.discardwork' | translate }}
      </ion-button>
    }
    @if (!editor().isReadOnly()) {
      <ion-button type="submit" [disabled]="!canSave()">
        {{ saveText() ?? ('core.save' | translate) }}
      </ion-button>
    }
  `,
  host: { class: 'core-form-buttons' },
  imports: [IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreItemButtonsComponent {
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  readonly editor = input.required<CoreItemEditor<any, any, any>>();
  /** Whether there is enough in the form. */
  readonly canSave = input(true, { transform: booleanAttribute });
  readonly saveText = input<string>();

  readonly discard = output();
}

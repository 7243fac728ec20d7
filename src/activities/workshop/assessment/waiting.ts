import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';

/** Above a form: what was saved in it waits on this device, and can be given up. */
@Component({
  selector: 'addon-mod-workshop-waiting',
  template: `
    @if (editor().isStored()) {
      <core-not-sent [of]="{ problem: editor().problem() }" />
      <ion-button fill="clear" color="danger" (click)="discard()">
        {{ 'core.course.discardwork' | translate }}
      </ion-button>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: space-between;

      &:empty {
        display: none;
      }
    }
  `,
  imports: [CoreNotSentComponent, IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModWorkshopWaitingComponent {
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  readonly editor = input.required<CoreItemEditor<any, any, any>>();

  /** The form has what the site had then. */
  readonly discarded = output();

  protected async discard(): Promise<void> {
    if (await this.editor().discard()) {
      this.discarded.emit();
    }
  }
}

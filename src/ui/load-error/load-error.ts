import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreEmptyBoxComponent } from '../empty-box/empty-box';

/** Stands in place of what couldn't be read, and offers to try again. Buttons inside it are other ways out. */
@Component({
  selector: 'core-load-error',
  template: `
    <core-empty-box icon="fas-triangle-exclamation" [message]="message()">
      <ion-button fill="outline" (click)="tryAgain.emit()">
        {{ 'core.tryagain' | translate }}
      </ion-button>
      <ng-content />
    </core-empty-box>
  `,
  styles: ':host { display: contents; }',
  imports: [CoreEmptyBoxComponent, IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreLoadErrorComponent {
  /** What went wrong: a text, not its key. */
  readonly message = input<string | null>();

  readonly tryAgain = output<void>();
}

import { booleanAttribute, ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** Says why there is nothing to see. What stands inside it shows below the message, such as a button for the next step. */
@Component({
  selector: 'core-empty-box',
  templateUrl: './empty-box.html',
  styleUrl: './empty-box.scss',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.is-dimmed]': 'dimmed()' },
})
export class CoreEmptyBoxComponent {
  /** A text, not its key. */
  readonly message = input<string | null>();
  readonly icon = input<string | null>();
  /** The address of a picture, shown in place of the icon. */
  readonly image = input<string | null>();
  /** Fainter: for a part of a screen whose other parts are not empty. */
  readonly dimmed = input(false, { transform: booleanAttribute });
}

import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  input,
  model,
  viewChild,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAutoFocusDirective } from '@/ui/directives/auto-focus';

/** A field for the address or the name of a site. It looks like the kit's, but adds 10 kB less to the first screen. */
@Component({
  selector: 'core-login-site-field',
  templateUrl: './site-field.html',
  styleUrl: './site-field.scss',
  imports: [CoreAutoFocusDirective, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreLoginSiteFieldComponent {
  readonly label = input.required<string>();
  readonly placeholder = input('');
  readonly keyboard = input<'text' | 'url'>('text');
  readonly hasFocus = input(false);
  readonly value = model('');

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  protected clear(): void {
    this.value.set('');
    this.field().nativeElement.focus();
  }
}

import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';

/** Lets people see the password that they enter: `<ion-input type="password"><core-show-password slot="end" />`. */
@Component({
  selector: 'core-show-password',
  template: `
    <ion-button
      fill="clear"
      [attr.aria-label]="'core.login.showpassword' | translate"
      [attr.aria-pressed]="isShown()"
      (pointerdown)="$event.preventDefault()"
      (click)="toggle()"
    >
      <ion-icon
        slot="icon-only"
        aria-hidden="true"
        [name]="isShown() ? 'fas-eye-slash' : 'fas-eye'"
      />
    </ion-button>
  `,
  styles: 'ion-button { margin: 0; font-size: var(--text-small) }',
  imports: [IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreShowPasswordComponent {
  private readonly field = inject(IonInput);

  protected readonly isShown = signal(false);

  protected toggle(): void {
    this.isShown.update((isShown) => !isShown);
    this.field.type = this.isShown() ? 'text' : 'password';
  }
}

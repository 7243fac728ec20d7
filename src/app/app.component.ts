import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';

import { startTheRest } from './after-first-screen';

@Component({
  selector: 'app-root',
  template: `
    <ion-app>
      <ion-router-outlet (stackDidChange)="onScreen()" />
    </ion-app>
  `,
  imports: [IonApp, IonRouterOutlet],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AppComponent {
  private isStarted = false;

  /** Once the first screen is there, what the page showed until now can go. */
  onScreen(): void {
    if (!this.isStarted) {
      this.isStarted = true;
      document.getElementById('start')?.remove();
      void startTheRest();
    }
  }
}

import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';

@Component({
  selector: 'app-root',
  template: `
    <ion-app>
      <ion-router-outlet (stackDidChange)="hideStart()" />
    </ion-app>
  `,
  imports: [IonApp, IonRouterOutlet],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AppComponent {
  /** The first screen is there: what the page showed until now can go. */
  hideStart(): void {
    document.getElementById('start')?.remove();
  }
}

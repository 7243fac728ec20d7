import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';

import { removeStart } from './last-menu/replace-drawing';

const { promise, resolve } = Promise.withResolvers<void>();

/** Resolves when the first screen is there. */
export const firstScreen = promise;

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
  /** Once the first screen is there, what the page showed until now can go. */
  onScreen(): void {
    void removeStart();
    resolve();
  }
}

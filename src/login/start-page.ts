import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular';

@Component({
  selector: 'page-core-login-start',
  template: '<ion-content class="ion-padding"><h1>Tavrek</h1></ion-content>',
  imports: [IonContent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginStartPage {}

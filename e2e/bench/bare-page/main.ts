import { ChangeDetectionStrategy, Component, provideZoneChangeDetection } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import {
  IonApp,
  IonButton,
  IonContent,
  IonHeader,
  IonInput,
  IonRouterOutlet,
  IonTitle,
  IonToolbar,
  provideIonicAngular,
} from '@ionic/angular';

/** What the app's speed is compared with: a page for signing in that does nothing else. */
@Component({
  selector: 'page-bare',
  template: `
    <ion-header>
      <ion-toolbar><ion-title>Sign in</ion-title></ion-toolbar>
    </ion-header>
    <ion-content class="ion-padding">
      <ion-input label="User name" name="name" [(ngModel)]="name" />
      <ion-input label="Password" name="password" type="password" [(ngModel)]="password" />
      <ion-button expand="block">Sign in</ion-button>
    </ion-content>
  `,
  imports: [FormsModule, IonButton, IonContent, IonHeader, IonInput, IonTitle, IonToolbar],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class BarePage {
  name = '';
  password = '';
}

@Component({
  selector: 'app-root',
  template: `<ion-app><ion-router-outlet /></ion-app>`,
  imports: [IonApp, IonRouterOutlet],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class BareApp {}

void bootstrapApplication(BareApp, {
  providers: [
    provideZoneChangeDetection(),
    provideIonicAngular(),
    provideRouter([{ path: '**', component: BarePage }]),
  ],
});
void navigator.serviceWorker.register('sw.js');

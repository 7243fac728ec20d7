import {
  ApplicationRef,
  Injector,
  NgModule,
  inject,
  provideZoneChangeDetection,
} from '@angular/core';
import { BrowserModule } from '@angular/platform-browser';
import { RouteReuseStrategy, provideRouter } from '@angular/router';
import { IonicRouteStrategy, provideIonicAngular } from '@ionic/angular';

import { setSingletonsInjector } from '@/platform/singleton';
import { AppComponent } from './app.component';

@NgModule({
  imports: [BrowserModule],
  providers: [
    provideZoneChangeDetection(),
    provideIonicAngular({}),
    provideRouter([
      { path: '', pathMatch: 'full', redirectTo: 'login' },
      {
        path: 'login',
        loadChildren: () => import('@/login/login-lazy.module').then((m) => m.CoreLoginLazyModule),
      },
    ]),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
  ],
})
export class AppModule {
  constructor() {
    setSingletonsInjector(inject(Injector));
  }

  ngDoBootstrap(app: ApplicationRef): void {
    app.bootstrap(AppComponent);
  }
}

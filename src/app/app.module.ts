import {
  ApplicationRef,
  DoBootstrap,
  Injector,
  NgModule,
  inject,
  provideZoneChangeDetection,
} from '@angular/core';
import { BrowserModule, REMOVE_STYLES_ON_COMPONENT_DESTROY } from '@angular/platform-browser';
import { isPlatform } from '@ionic/core/components';
import { provideTranslateService } from '@ngx-translate/core';

import { setSingletonsInjector } from '@/platform/singleton';
import { provideCoreNavigation } from '@/services/navigation/provide-navigation';
import { AppComponent } from './app.component';
import { CoreModule } from './core.module';
import { tavrekTransitionAnimation } from './page-transition';
import { provideKit } from './provide-kit';
import { createTranslateLoader } from './translate-loader';
import { ZelmarModule } from './zelmar/zelmar.module';

@NgModule({
  imports: [BrowserModule, CoreModule, ZelmarModule],
  providers: [
    provideZoneChangeDetection(),
    // A page that opens again would else have browsers read its styles anew, and look through all others.
    { provide: REMOVE_STYLES_ON_COMPONENT_DESTROY, useValue: false },
    provideKit({
      // One look on all devices; the gesture is what people of iOS expect.
      mode: 'md',
      swipeBackEnabled: isPlatform('ios'),
      navAnimation: tavrekTransitionAnimation,
      sanitizerEnabled: true,
    }),
    provideTranslateService({ loader: createTranslateLoader }),
    provideCoreNavigation(),
  ],
})
export class AppModule implements DoBootstrap {
  constructor() {
    setSingletonsInjector(inject(Injector));
  }

  ngDoBootstrap(app: ApplicationRef): void {
    app.bootstrap(AppComponent);
  }
}

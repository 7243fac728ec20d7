import {
  EnvironmentProviders,
  makeEnvironmentProviders,
  provideAppInitializer,
} from '@angular/core';
import { AngularDelegate, ConfigToken, provideComponentInputBinding } from '@ionic/angular/common';
import { type IonicConfig, initialize } from '@ionic/core/components';

/**
 * What `provideIonicAngular` does, without the code of modals and popovers: that loads when the first one opens, and the
 * first screen is 20 kB lighter. Compare the two when the kit's version changes.
 */
export function provideKit(config: IonicConfig): EnvironmentProviders {
  return makeEnvironmentProviders([
    { provide: ConfigToken, useValue: config },
    provideComponentInputBinding(),
    AngularDelegate,
    provideAppInitializer(() => {
      // Else the kit's elements stay hidden.
      document.documentElement.classList.add('ion-ce');
      initialize(config);
    }),
  ]);
}

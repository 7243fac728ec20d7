import { ErrorHandler, NgModule, provideBrowserGlobalErrorListeners } from '@angular/core';

import { CoreErrorHandler } from '@/services/errors/error-handler';
import { CORE_FEATURES } from '@/services/features/features';
import { getInitializerProviders } from './start';
import { CoreStartFeaturesModule } from './start-features.module';

const loadFeatures = async () => (await import('./core-features.module')).CoreFeaturesModule;

@NgModule({
  imports: [CoreStartFeaturesModule],
  providers: [
    { provide: ErrorHandler, useClass: CoreErrorHandler },
    provideBrowserGlobalErrorListeners(),
    { provide: CORE_FEATURES, useValue: loadFeatures },
    getInitializerProviders(),
  ],
})
export class CoreModule {}

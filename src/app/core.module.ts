import { ErrorHandler, NgModule, provideBrowserGlobalErrorListeners } from '@angular/core';

import { CoreErrorHandler } from '@/services/errors/error-handler';
import { CoreFeaturesModule } from './core-features.module';
import { getInitializerProviders } from './start';

@NgModule({
  imports: [CoreFeaturesModule],
  providers: [
    { provide: ErrorHandler, useClass: CoreErrorHandler },
    provideBrowserGlobalErrorListeners(),
    getInitializerProviders(),
  ],
})
export class CoreModule {}

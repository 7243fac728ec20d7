import { NgModule } from '@angular/core';

import { CORE_STORAGE_SCHEMA } from '@/services/config/storage';
import { CORE_SITE_SCHEMAS } from '@/services/db/schema';
import { getInitializerProviders } from './start';
import { ZelmarFeaturesModule } from './zelmar-features.module';
import { ZelmarOverridesModule } from './zelmar-overrides.module';

/** What the maker of the app adds to its core. */
@NgModule({
  imports: [ZelmarFeaturesModule, ZelmarOverridesModule],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [CORE_STORAGE_SCHEMA], multi: true },
    getInitializerProviders(),
  ],
})
export class ZelmarModule {}

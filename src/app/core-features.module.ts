import { NgModule } from '@angular/core';

import { CoreLoginModule } from '@/login/login.module';

/** Every feature of the core, one line each. */
@NgModule({
  imports: [CoreLoginModule],
})
export class CoreFeaturesModule {}

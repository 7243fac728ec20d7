import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { CoreLoginCredentialsPage } from './credentials-page';

@NgModule({
  imports: [RouterModule.forChild([{ path: '', component: CoreLoginCredentialsPage }])],
})
export class CoreLoginCredentialsLazyModule {}

import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { CoreLoginReconnectPage } from './reconnect-page';

@NgModule({
  imports: [RouterModule.forChild([{ path: '', component: CoreLoginReconnectPage }])],
})
export class CoreLoginReconnectLazyModule {}

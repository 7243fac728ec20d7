import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { CoreViewerIframePage } from './iframe-page';

@NgModule({
  imports: [RouterModule.forChild([{ path: 'iframe', component: CoreViewerIframePage }])],
})
export class CoreViewerLazyModule {}

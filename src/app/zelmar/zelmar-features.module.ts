import { NgModule } from '@angular/core';

/** The features of the app's maker, one line each. */
@NgModule({
  imports: [],
})
export class ZelmarFeaturesModule {}

import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { AddonMessagesSettingsPage } from './settings-page';

@NgModule({
  imports: [RouterModule.forChild([{ path: '', component: AddonMessagesSettingsPage }])],
})
export class AddonMessagesSettingsLazyModule {}

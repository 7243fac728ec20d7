import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { AddonNotificationsSettingsPage } from './settings-page';

@NgModule({
  imports: [RouterModule.forChild([{ path: '', component: AddonNotificationsSettingsPage }])],
})
export class AddonNotificationsSettingsLazyModule {}

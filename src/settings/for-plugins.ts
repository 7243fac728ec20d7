import type { Type } from '@angular/core';

import { CoreSettingsDelegateService } from '@/services/delegates/settings-delegate';
import { CoreSettingsHelperProvider } from './settings-helper';

/** The services that scripts of site plug-ins may use, by their names. */
export async function getSettingsServices(): Promise<Record<string, Type<unknown>>> {
  return { CoreSettingsDelegateService, CoreSettingsHelperProvider };
}

import { CoreUserProfileFieldDelegate } from '@/services/user/profile-field-delegate';
import type { CoreSitePluginsKind } from './kind';

/** A kind of field in profiles. */
export const profileField: CoreSitePluginsKind<'CoreUserProfileFieldDelegate'> = {
  isRenderedAtStart: true,
  register({ name, plugin }, join) {
    join(CoreUserProfileFieldDelegate, {
      name,
      type: plugin.addon,
      isEnabled: async () => true,
      getComponent: async () =>
        (await import('../parts/user-profile-field')).CoreSitePluginsUserProfileFieldComponent,
    });
  },
};

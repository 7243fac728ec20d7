import { CoreSitePluginsState } from '@/services/delegates/site-plugins';
import { CoreSites } from '@/services/sites/sites';
import { AccountPlugins } from './account-plugins';
import { endScriptPermission, setScriptPermission } from './script-permission';

let current: AccountPlugins | undefined;

/** Has the app hold the plug-ins of the current account as its site offers them now, and no others. */
export async function followAccount(): Promise<void> {
  const site = CoreSites.getCurrentSite();
  if (current?.isClosed) {
    current = undefined;
  }

  if (!site) {
    await endScriptPermission();
  } else if (CoreSitePluginsState.areOffered) {
    current ??= new AccountPlugins(site);
    await current.load();
  } else {
    current?.close();
    await setScriptPermission(site.id, false);
  }
}

import { waitForUnsavedInput } from '@/platform/unsaved-input';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';

/** Opens the screen for something without which the site answers nothing more. What people are writing comes first. */
export async function openSiteTask(siteId: string, path: string): Promise<void> {
  await waitForUnsavedInput();
  await CoreNavigator.waitForNavigation();
  if (CoreSites.isCurrentSite(siteId) && !CoreNavigator.isCurrent(path)) {
    await CoreNavigator.navigate(path, {
      params: { siteId, ...CoreNavigator.getRedirect() },
      reset: true,
    });
  }
}

import { waitForUnsavedInput } from '@/platform/unsaved-input';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';

const PATH = '/user/completeprofile';

/** The site answers nothing more until the profile is complete. What people are writing comes first. */
export async function askForProfile(siteId: string): Promise<void> {
  await waitForUnsavedInput();
  await CoreNavigator.waitForNavigation();
  if (CoreSites.isCurrentSite(siteId) && !CoreNavigator.isCurrent(PATH)) {
    await CoreNavigator.navigate(PATH, { reset: true });
  }
}

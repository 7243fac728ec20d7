import { CoreNavigator } from '@/services/navigation/navigator';
import { ADDON_MOD_H5PACTIVITY_PAGE_NAME } from '../h5pactivity-service';

/** Opens another page of a content, such as "users". */
export async function openPage(courseId: number, cmId: number, path: string): Promise<void> {
  await CoreNavigator.navigateToSitePath(
    `${ADDON_MOD_H5PACTIVITY_PAGE_NAME}/${courseId}/${cmId}/${path}`,
  );
}

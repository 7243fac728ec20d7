import { CoreNavigator } from '@/services/navigation/navigator';

/** Opens somebody's profile, as their course shows it when one is given. */
export async function openProfile(
  userId: number,
  courseId?: number,
  siteId?: string,
): Promise<void> {
  await CoreNavigator.navigateToSitePath('user', { params: { userId, courseId }, siteId });
}

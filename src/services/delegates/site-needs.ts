import { CoreCourses } from '@/services/course/courses';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';

/** What an account's site must have, so that a feature shows there. */
export interface CoreSiteNeeds {
  /** The site's function without which there is no such feature, as in "core_blog_get_entries". */
  needs?: string;
  /** What else decides. The main menu waits for the answers, so they should be known without asking the site. */
  isEnabled?(site: CoreSite): boolean | Promise<boolean>;
}

/** Whether the site, else that of the account in use, has what a feature needs. */
export async function meetsNeeds(
  { needs, isEnabled }: CoreSiteNeeds,
  site = CoreSites.getRequiredCurrentSite(),
): Promise<boolean> {
  return (!needs || site.wsAvailable(needs)) && (!isEnabled || isEnabled(site));
}

/** Whether people can see something in a course, by the site's name for it, such as "notes". */
export async function hasCourseOption(
  courseId: number | undefined,
  option: string,
  siteId?: string,
): Promise<boolean> {
  if (!courseId) {
    return false;
  }
  const options = await CoreCourses.getUserNavigationOptions([courseId], { siteId });

  return !!options[courseId]?.[option];
}

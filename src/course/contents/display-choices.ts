import { CoreCourse } from '@/services/course/course';
import { CoreSites } from '@/services/sites/sites';

/** How somebody likes to see a course, kept on this device. */
export interface CourseDisplay {
  /** The ids of the sections that they have closed. */
  collapsed: number[];
  /** Whether one section shows at a time; as the course has it when absent. */
  showsOne?: boolean;
}

const keyOf = (courseId: number) => `CoreCourse:display:${courseId}`;

/** What the list of a course's sections needs beside them. */
export async function readDisplay(
  courseId: number,
): Promise<CourseDisplay & { lastViewedId?: number }> {
  const site = CoreSites.getRequiredCurrentSite();
  const [display, lastViewed] = await Promise.all([
    site.getLocalSiteConfig<CourseDisplay>(keyOf(courseId), { collapsed: [] }),
    CoreCourse.getLastModuleViewed(courseId),
  ]);

  return { ...display, lastViewedId: lastViewed?.cmId };
}

export async function storeDisplay(courseId: number, display: CourseDisplay): Promise<void> {
  await CoreSites.getRequiredCurrentSite().setLocalSiteConfig(keyOf(courseId), display);
}

import { CoreCourse } from '@/services/course/course';
import { CoreCourses } from '@/services/course/courses';
import { CoreSiteHome } from '@/services/course/site-home';
import { type CourseSizes, measureCourse, measureTogether } from '@/services/downloads/sizes';
import { DownloadStatus } from '@/services/files/download-status';
import type { StoredSize } from '@/services/files/stored-sizes';
import { Translate } from '@/services/lang/translate';
import type { CorePageReadOptions } from '@/ui/page-content/page-content';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';

export interface AddonStorageManagerCourseEntry {
  id: number;
  title: string;
  /** Nothing when it can't be measured. */
  sizes?: CourseSizes;
  isDownloading: boolean;
}

export interface StoredCourses {
  /** Largest first. */
  courses: AddonStorageManagerCourseEntry[];
  /** Of all courses together, and of those that can be deleted now. */
  total: StoredSize;
  deletable: StoredSize;
}

/** Reads what the person's courses take on this device, and the home page of the site. */
export async function readStoredCourses(options: CorePageReadOptions): Promise<StoredCourses> {
  const { siteId } = options;
  const stored = await CoreCourse.getDownloadedCourseIds(siteId);
  const [own, hasHome] = await Promise.all([
    CoreCourses.getUserCourses(options).catch((error) => {
      // Without a connection, nobody knows the courses once everything is deleted. None of them is here.
      return stored.length ? Promise.reject(error) : [];
    }),
    CoreUtils.ignoreErrors(CoreSiteHome.isAvailable(siteId), false),
  ]);
  const home = {
    id: CoreSites.getCurrentSiteHomeId(),
    displayname: Translate.instant('core.sitehome.sitehome'),
    fullname: '',
  };
  const entries = await Promise.all(
    [...own, ...(hasHome ? [home] : [])].map(async ({ id, displayname, fullname }) => {
      // One course that can't be read doesn't hide the others.
      const sizes = await CoreUtils.ignoreErrors(measureCourse(id));
      const status = await CoreUtils.ignoreErrors(CoreCourse.getCourseStatus(id));

      return {
        id,
        title: displayname || fullname,
        sizes,
        isDownloading: status === DownloadStatus.DOWNLOADING,
      };
    }),
  );
  const courses = entries
    .filter((entry) => sizeOf(entry) > 0 || (stored.includes(entry.id) && entry.id !== home.id))
    .sort((one, other) => sizeOf(other) - sizeOf(one));
  const measure = (entries: AddonStorageManagerCourseEntry[]) =>
    measureTogether(
      siteId,
      entries.flatMap(({ sizes }) => sizes ?? []),
    );

  return {
    courses,
    total: await measure(courses),
    deletable: await measure(courses.filter(({ isDownloading }) => !isDownloading)),
  };
}

const sizeOf = ({ sizes }: AddonStorageManagerCourseEntry) => sizes?.total.size ?? 0;

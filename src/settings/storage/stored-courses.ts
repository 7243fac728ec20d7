import { CoreCourse } from '@/services/course/course';
import { CoreCourses } from '@/services/course/courses';
import { CoreSiteHome } from '@/services/course/site-home';
import { measureCourse } from '@/services/downloads/sizes';
import { DownloadStatus } from '@/services/files/download-status';
import { Translate } from '@/services/lang/translate';
import type { CorePageReadOptions } from '@/ui/page-content/page-content';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreSettingsHelper, type CoreSiteSpaceUsage } from '../settings-helper';

export interface AddonStorageManagerCourseEntry {
  id: number;
  title: string;
  /** In bytes. */
  totalSize: number;
  isDownloading: boolean;
}

export interface StoredCourses {
  /** Largest first. */
  courses: AddonStorageManagerCourseEntry[];
  /** Of the courses, in bytes. */
  totalSize: number;
  /** Of the whole account, with pictures of people and the like. */
  spaceUsage: CoreSiteSpaceUsage;
}

/** Reads what the person's courses take on this device, and the home page of the site. */
export async function readStoredCourses(options: CorePageReadOptions): Promise<StoredCourses> {
  const { siteId } = options;
  const [own, hasHome, stored, spaceUsage] = await Promise.all([
    CoreCourses.getUserCourses(options),
    CoreUtils.ignoreErrors(CoreSiteHome.isAvailable(siteId), false),
    CoreCourse.getDownloadedCourseIds(siteId),
    CoreSettingsHelper.getSiteSpaceUsage(siteId),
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
        totalSize: sizes?.total ?? 0,
        isDownloading: status === DownloadStatus.DOWNLOADING,
      };
    }),
  );
  const courses = entries
    .filter(({ id, totalSize }) => totalSize > 0 || (stored.includes(id) && id !== home.id))
    .sort((one, other) => other.totalSize - one.totalSize);

  return {
    courses,
    totalSize: courses.reduce((sum, { totalSize }) => sum + totalSize, 0),
    spaceUsage,
  };
}

import { CoreConstants } from '@/services/constants';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData, CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { sectionContentIsModule } from '@/services/course/sections';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';

/** Stands for all types that are there to be read, not to be worked on. */
const RESOURCES = 'resources';

/** Leaves only the activities of one type that the person can open, and the sections that hold any. */
export function keepActivitiesOfType(
  sections: CoreCourseSectionData[],
  modName: string,
): CoreCourseSectionData[] {
  return sections.filter((section) => {
    if (CoreCourseHelper.isSectionStealth(section)) {
      return false;
    }
    section.contents = section.contents.filter((entry) =>
      sectionContentIsModule(entry)
        ? isOfType(entry, modName) && isListed(entry, section)
        : keepActivitiesOfType([entry], modName).length,
    );

    return section.contents.length;
  });
}

function isOfType({ modname }: CoreCourseModuleData, wanted: string): boolean {
  const { FEATURE_MOD_ARCHETYPE, MOD_ARCHETYPE_OTHER, MOD_ARCHETYPE_RESOURCE } = CoreConstants;

  return wanted === RESOURCES
    ? CoreCourseModuleDelegate.supportsFeature(
        modname,
        FEATURE_MOD_ARCHETYPE,
        MOD_ARCHETYPE_OTHER,
      ) === MOD_ARCHETYPE_RESOURCE
    : modname === wanted;
}

function isListed(module: CoreCourseModuleData, section: CoreCourseSectionData): boolean {
  return (
    module.visibleoncoursepage !== 0 &&
    CoreCourse.moduleHasView(module) &&
    CoreCourseHelper.canUserViewModule(module, section)
  );
}

/** The page of the site that lists the same. */
export function siteListOf(courseId: number, modName: string): string {
  const page = modName === RESOURCES ? '/course/resources.php' : `/mod/${modName}/index.php`;

  return `${page}?id=${courseId}`;
}

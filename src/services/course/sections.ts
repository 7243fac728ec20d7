import type { Observable } from 'rxjs';

import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import type { CoreCourseModuleRecord, CoreCourseSectionRecord } from './course.contract';
import type { CoreCourseModuleData, CoreCourseSectionData } from './course-data';

/** The owner of stored sections; each course is an item of it. */
const COMPONENT = 'CoreCourse';

/** Groups all stored answers about what is in a course. */
export const sectionsKey = (courseId: number) => `CoreCourse:sections:${courseId}`;

export function readSections(
  site: CoreSite,
  courseId: number,
  strategy?: CoreSitesReadingStrategy,
): Promise<CoreCourseSectionRecord[]> {
  return site.read(
    'core_course_get_contents',
    { courseid: courseId },
    preSetsOf(courseId, strategy),
  );
}

/** Answers with what is stored first, and then with what the site says, if it differs. */
export function observeSections(
  site: CoreSite,
  courseId: number,
  strategy?: CoreSitesReadingStrategy,
): Observable<CoreCourseSectionRecord[]> {
  return site.readObservable(
    'core_course_get_contents',
    { courseid: courseId },
    preSetsOf(courseId, strategy),
  );
}

const preSetsOf = (courseId: number, strategy?: CoreSitesReadingStrategy) => ({
  cacheKey: sectionsKey(courseId),
  component: COMPONENT,
  componentId: courseId,
  ...CoreSites.getReadingStrategyPreSets(strategy),
});

/** Whether the sections can be read without asking the site. */
export async function hasStoredSections(site: CoreSite, courseId: number): Promise<boolean> {
  return (await site.countCachedAnswers(COMPONENT, courseId)) > 0;
}

/** Whether an entry of a section is a module. Else it is a section inside the section. */
export function sectionContentIsModule(
  entry: CoreCourseModuleRecord | CoreCourseSectionRecord,
): entry is CoreCourseModuleData {
  return 'modname' in entry;
}

/** Notes in each section whether there is anything to show in it. Answers whether there is in any. */
export function noteContent(sections: CoreCourseSectionData[]): boolean {
  for (const section of sections) {
    const hasInner = noteContent(subsectionsOf(section));
    section.hasContent =
      hasInner ||
      !!(section.summary || section.availabilityinfo) ||
      section.contents.some(
        (entry) => sectionContentIsModule(entry) && entry.visibleoncoursepage !== 0,
      );
  }

  return sections.some(({ hasContent }) => hasContent);
}

/** All modules of the sections and of those inside them, in the order shown. */
export function modulesOf(sections: CoreCourseSectionData[]): CoreCourseModuleData[] {
  return sections.flatMap(({ contents }) =>
    contents.flatMap((entry) => (sectionContentIsModule(entry) ? [entry] : modulesOf([entry]))),
  );
}

/** New records of the sections, with this module in place of the one with its id. */
export function withModule<Section extends CoreCourseSectionData>(
  sections: Section[],
  module: Section['contents'][number] & CoreCourseModuleData,
): Section[] {
  return sections.map((section) => ({
    ...section,
    contents: section.contents.map((entry) => {
      if (!sectionContentIsModule(entry)) {
        return withModule([entry], module)[0];
      }
      return entry.id === module.id ? module : entry;
    }),
  }));
}

/** The sections and those inside them, each before what it holds. */
export function flattenSections<Section extends CoreCourseSectionData>(
  sections: Section[],
): Section[] {
  return sections.flatMap((section) => [section, ...flattenSections(subsectionsOf(section))]);
}

/** The section with this id, and the sections around it, from the outermost on. */
export function findSection<Section extends CoreCourseSectionData>(
  sections: Section[],
  id: number,
): { section?: Section; parents: Section[] } {
  for (const section of sections) {
    if (section.id === id) {
      return { section, parents: [] };
    }
    const found = findSection(subsectionsOf(section), id);
    if (found.section) {
      return { ...found, parents: [section, ...found.parents] };
    }
  }

  return { parents: [] };
}

/** The sections inside a section. */
export function subsectionsOf<Section extends CoreCourseSectionData>(section: Section): Section[] {
  // Whoever adds fields to sections adds them to those inside as well.
  return section.contents.filter((entry) => !sectionContentIsModule(entry)) as Section[];
}

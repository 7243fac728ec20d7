import type { CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { modulesOf } from '@/services/course/sections';

/** Whether it is known of all modules how they are shown. */
export const isPrepared = (sections: CoreCourseSectionData[]): boolean =>
  modulesOf(sections).every(({ handlerData }) => handlerData);

/** Has the types of the modules say how they are shown in their course. */
export async function prepareModules(sections: CoreCourseSectionData[]): Promise<void> {
  if (!isPrepared(sections)) {
    const [{ course }] = sections;
    await CoreCourseHelper.addHandlerDataForModules(sections, course, { forCoursePage: true });
  }
}

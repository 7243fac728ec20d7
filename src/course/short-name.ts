import type { CoreCourseRecord } from '@/services/course/course.contract';

/** The short name of a course where it says something new: where the site shows it in place of the full one. */
export function shortNameOf(course: CoreCourseRecord): string | undefined {
  const { displayname, fullname, shortname } = course;

  return displayname && displayname !== fullname ? shortname : undefined;
}

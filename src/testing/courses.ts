import type {
  CoreCourseModuleRecord,
  CoreCourseSectionRecord,
  CoreEnrolledCourseRecord,
} from '@/services/course/course.contract';

export function makeCourse(
  id: number,
  changes: Partial<CoreEnrolledCourseRecord> = {},
): CoreEnrolledCourseRecord {
  const name = `Course ${id}`;

  return {
    id,
    fullname: name,
    displayname: name,
    shortname: name,
    summary: '',
    categoryid: 1,
    ...changes,
  };
}

/** A section of course 2. */
export function makeSection(
  id: number,
  contents: CoreCourseSectionRecord['contents'],
): CoreCourseSectionRecord {
  return {
    id,
    course: 2,
    name: `Section ${id}`,
    section: id,
    summary: '',
    visible: 1,
    uservisible: true,
    contents: contents.map((entry) => Object.assign(entry, 'modname' in entry && { section: id })),
  };
}

/** A module of course 2. */
export function makeModule(
  id: number,
  changes: Partial<CoreCourseModuleRecord> = {},
): CoreCourseModuleRecord {
  return {
    id,
    name: `Module ${id}`,
    modname: 'page',
    modplural: 'Pages',
    modicon: '',
    instance: id,
    course: 2,
    section: 21,
    url: `https://school.example/mod/page/view.php?id=${id}`,
    visible: 1,
    uservisible: true,
    visibleoncoursepage: 1,
    indent: 0,
    ...changes,
  };
}

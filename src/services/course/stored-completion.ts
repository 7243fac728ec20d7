import type { CoreSite } from '@/services/sites/site';
import { updateOne } from '@/services/sync/update-one';
import type {
  CoreCourseModuleCompletionRecord,
  CoreCourseModuleRecord,
  CoreCourseSectionRecord,
} from './course.contract';
import { modulesOf, withModule } from './sections';
import { updateTaskLists } from './task-lists';

/** States in which nothing is left to do: complete, and complete with a sufficient grade. */
const DONE = [1, 2];

/** Brings what the site has told before up to date with the completion of a module, wherever that stands. */
export async function updateCompletion(
  site: CoreSite,
  { courseId, cmid }: Pick<CoreCourseModuleCompletionRecord, 'courseId' | 'cmid'>,
  changes: Partial<CoreCourseModuleCompletionRecord> & { state: number },
): Promise<void> {
  const update = (module: CoreCourseModuleRecord): CoreCourseModuleRecord =>
    module.id === cmid && module.completiondata
      ? { ...module, completiondata: { ...module.completiondata, ...changes } }
      : module;

  let known: CoreCourseModuleRecord | undefined;
  let progress: number | undefined;
  await site.updateAnswers('core_course_get_contents', { courseid: courseId }, (sections) => {
    const module = modulesOf(sections).find(({ id }) => id === cmid);
    if (!module) {
      return sections;
    }
    const updated = withModule(sections, update(module));
    known ??= module;
    progress = progressOf(updated);

    return updated;
  });
  await site.updateAnswers('core_course_get_module', { cmid }, (module) => {
    known ??= module;

    return update(module);
  });
  await updateOne(site, 'core_course_get_module_by_instance', cmid, update);
  await site.updateAnswers('core_course_get_user_courses', {}, (courses) =>
    courses.map((course) =>
      course.id === courseId && typeof course.progress === 'number' && progress !== undefined
        ? { ...course, progress }
        : course,
    ),
  );
  const isDone = DONE.includes(changes.state);
  // Most of what isn't done wasn't done before, either.
  if (known && (isDone || DONE.includes(known.completiondata?.state ?? 0))) {
    const { modname: modulename, instance } = known;
    await updateTaskLists(site, { modulename, instance }, isDone);
  }
}

/** How much of a course is done, in percent. */
function progressOf(sections: CoreCourseSectionRecord[]): number | undefined {
  const tracked = modulesOf(sections).filter(({ completiondata }) => completiondata?.istrackeduser);
  const done = tracked.filter(({ completiondata }) => completiondata!.state);

  return tracked.length ? Math.round((100 * done.length) / tracked.length) : undefined;
}

import type { CoreSite } from '@/services/sites/site';
import type { CoreCourseModuleCompletionRecord, CoreCourseModuleRecord } from './course.contract';
import { modulesOf, withModule } from './sections';
import { updateTasks } from './tasks';

/** Brings what the site has told of a module up to date with its completion, wherever that stands. */
export async function updateCompletion(
  site: CoreSite,
  { courseId, cmid }: Pick<CoreCourseModuleCompletionRecord, 'courseId' | 'cmid'>,
  changes: Partial<CoreCourseModuleCompletionRecord>,
): Promise<void> {
  const update = (module: CoreCourseModuleRecord): CoreCourseModuleRecord =>
    module.id === cmid && module.completiondata
      ? { ...module, completiondata: { ...module.completiondata, ...changes } }
      : module;

  let known: CoreCourseModuleRecord | undefined;
  await site.updateAnswers('core_course_get_contents', { courseid: courseId }, (sections) => {
    known = modulesOf(sections).find(({ id }) => id === cmid);

    return known ? withModule(sections, update(known)) : sections;
  });
  await site.updateAnswers('core_course_get_module', { cmid }, (module) => {
    known = module;

    return update(module);
  });
  await site.updateAnswers('core_course_get_module_by_instance', {}, update);
  if (known?.completiondata?.istrackeduser && changes.state) {
    await updateTasks(site, { modulename: known.modname, instance: known.instance }, 0);
  }
}

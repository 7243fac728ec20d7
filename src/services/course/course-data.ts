import type { CoreCourseModuleDisplayData } from '@/services/delegates/courses/course-module-delegate';
import type {
  CoreCourseModuleCompletionRecord,
  CoreCourseModuleRecord,
  CoreCourseSectionRecord,
} from './course.contract';

export interface CoreCourseModuleCompletionData extends CoreCourseModuleCompletionRecord {
  /** Whether the state waits on this device to be sent. */
  offline?: boolean;
}

/** A module as the site gives it, with what the app adds. */
export interface CoreCourseModuleData extends CoreCourseModuleRecord {
  /** How lists show it. The handler changes it in place. */
  handlerData?: CoreCourseModuleDisplayData;
  completiondata?: CoreCourseModuleCompletionData;
}

/** A section as the site gives it, with what the app adds. */
export interface CoreCourseSectionData extends Omit<CoreCourseSectionRecord, 'contents'> {
  contents: (CoreCourseModuleData | CoreCourseSectionData)[];
  /** Whether there is anything to show in it. */
  hasContent?: boolean;
}

/** What is enough to find a module. */
export type CoreCourseModuleBasicInfo = Pick<
  CoreCourseModuleRecord,
  'id' | 'course' | 'section' | 'instance' | 'name' | 'modname'
>;

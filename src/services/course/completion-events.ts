import type { CoreCourseModuleCompletionRecord } from './course.contract';
import type { CoreCourseModuleCompletionData } from './course-data';

declare global {
  interface CoreEventsData {
    /** In percent; null when the course doesn't track it. */
    course_progress_updated: { courseId: number; progress: number | null; siteId: string };
    /** Somebody has marked a module as done, or as not done. */
    manual_completion_changed: { completion: CoreCourseModuleCompletionData; siteId?: string };
    course_completion_updated: {
      courseId: number;
      completion: CoreCourseModuleCompletionRecord;
      siteId: string;
    };
    /** What somebody did in a course without a connection has reached the site, or was given up. */
    course_synced: { courseId: number; warnings: string[]; siteId: string };
  }
}

export const PROGRESS_UPDATED = 'course_progress_updated';
export const COURSE_SYNCED = 'course_synced';
export const COMPLETION_UPDATED = 'course_completion_updated';

import { InjectionToken } from '@angular/core';

/** The page of a course, for the pages in its tabs. */
export const COURSE_PAGE = new InjectionToken<{
  /** Reads what is missing of the course's name, progress and menu. */
  loadCourse(): Promise<void>;
}>('course page');

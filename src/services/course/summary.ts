import { InjectionToken, type Type } from '@angular/core';

/** Loads what shows a course to people who don't take part. The course's own screens provide it. */
export const CORE_COURSE_SUMMARY = new InjectionToken<() => Promise<Type<unknown>>>(
  'summary of courses',
);

import { InjectionToken, type Type } from '@angular/core';

/** Loads the routes of the page with the person's courses. The main menu provides them. */
export const CORE_MY_COURSES_ROUTES = new InjectionToken<() => Promise<Type<unknown>>>(
  'routes of my courses',
);

import { InjectionToken, type Provider } from '@angular/core';

import { getSingletonsInjector } from '@/platform/singleton';
import type { CoreSite } from '@/services/sites/site';

/** An activity in which somebody has done something. */
export interface CoreWorkedActivity {
  modulename: string;
  instance: number;
}

/**
 * Brings a list of what people have to do in line with what somebody did in an activity. `isDone` tells whether that is
 * complete now; when absent, only the site knows what is left to do there.
 */
export type CoreTaskListUpdate = (
  site: CoreSite,
  activity: CoreWorkedActivity,
  isDone?: boolean,
) => Promise<unknown>;

const TASK_LISTS = new InjectionToken<(() => Promise<CoreTaskListUpdate>)[]>('lists of tasks');

/** For features with a list of what people have to do, which is there without a connection, too. */
export const provideTaskList = (load: () => Promise<CoreTaskListUpdate>): Provider => ({
  provide: TASK_LISTS,
  multi: true,
  useValue: load,
});

export const updateTaskLists: CoreTaskListUpdate = (site, activity, isDone) =>
  Promise.all(
    getSingletonsInjector()
      .get(TASK_LISTS, [])
      .map(async (load) => (await load())(site, activity, isDone)),
  );

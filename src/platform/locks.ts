/*
 * Several tabs work on the same files. Whoever makes files and notes them afterwards holds a lock meanwhile, beside others
 * who do the same; whoever deletes what nobody has noted needs it alone.
 */

/** Runs a task, during which nobody cleans up. */
export async function keepFromCleaning<Result>(
  name: string,
  task: () => Promise<Result>,
): Promise<Result> {
  return navigator.locks ? navigator.locks.request(name, { mode: 'shared' }, task) : task();
}

/** Runs a task when nobody works on these files any more. */
export async function cleanWhenUnused(name: string, clean: () => Promise<void>): Promise<void> {
  await (navigator.locks ? navigator.locks.request(name, clean) : clean());
}

/** Runs a task if nobody works on these files now. */
export async function cleanIfUnused(name: string, clean: () => Promise<void>): Promise<void> {
  await navigator.locks?.request(name, { ifAvailable: true }, async (lock) => lock && clean());
}

/** Runs the task while no other tab runs one of that name. */
export function inAllTabs<Result>(name: string, task: () => Promise<Result>): Promise<Result> {
  return navigator.locks ? navigator.locks.request(name, task) : task();
}

import { createLazyInstance } from '../lazy-instance';
import type { CoreCronHandler } from './cron-delegate';

/** A periodic handler whose code loads when it first has something to do. Only its name is known before. */
export function lazyCronHandler(
  name: string,
  load: () => Promise<Omit<CoreCronHandler, 'name'>>,
): CoreCronHandler {
  const handler = createLazyInstance<CoreCronHandler>(load as () => Promise<CoreCronHandler>);
  handler.setEagerInstance({ name });
  handler.setLazyMethods(['execute', 'getInterval']);

  return handler;
}

import { CoreLogger } from '@/services/util/logger';
import type { CoreSitePluginsHandler } from '../handler';

/** Calls a function that the handler's script has returned. Answers nothing when there is none, or when it fails. */
export function askScript<Answer>(
  {
    name,
    handlerSchema: { methodJSResult },
  }: Pick<CoreSitePluginsHandler, 'name' | 'handlerSchema'>,
  question: string,
  ...args: unknown[]
): Answer | undefined {
  const answer = methodJSResult?.[question];
  try {
    return typeof answer === 'function' ? answer.apply(methodJSResult, args) : undefined;
  } catch (error) {
    CoreLogger.getInstance(name).error(`${question} has failed`, error);
    return undefined;
  }
}

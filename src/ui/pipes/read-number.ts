import { CoreLogger } from '@/services/util/logger';

/** The number that a pipe was given, maybe as a text; nothing, and a word in the log, when there is none. */
export function readNumber(value: number | string, pipeName: string): number | undefined {
  const number = typeof value === 'string' ? Number.parseInt(value, 10) : value;
  if (!Number.isNaN(number) || typeof value === 'number') {
    return number;
  }
  CoreLogger.getInstance(pipeName).error('Invalid value received', value);

  return undefined;
}

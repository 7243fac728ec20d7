import { CoreConstants } from '@/services/constants';
import { redact } from './redact';

type Log = (message: string, ...values: unknown[]) => void;

export interface CoreLoggerInstance {
  debug: Log;
  log: Log;
  warn: Log;
  error: Log;
}

/** Named loggers, one for each class that has something to say. Secrets never reach the console. */
export const CoreLogger = {
  getInstance(name: string): CoreLoggerInstance {
    const log =
      (level: 'debug' | 'log' | 'warn' | 'error'): Log =>
      (message, ...values) => {
        if (CoreConstants.BUILD.isProduction && (level === 'debug' || level === 'log')) {
          return;
        }
        console[level](`${name}: ${redact(message)}`, ...values.map(redact));
      };

    return { debug: log('debug'), log: log('log'), warn: log('warn'), error: log('error') };
  },
};

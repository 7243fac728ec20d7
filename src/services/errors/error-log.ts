import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { redact } from '@/services/util/redact';

/** The newest ones tell most. */
const MOST_ENTRIES = 50;

export interface CoreErrorLogEntry {
  message: string;
  method?: string;
  type?: string;
  data?: unknown;
  /** In milliseconds. */
  time?: number;
}

/** The errors that nobody caught since the app was opened, without any secrets. The newest comes first. */
@Injectable({ providedIn: 'root' })
export class CoreErrorLogStoreService {
  private entries: CoreErrorLogEntry[] = [];

  getErrorLogs(): CoreErrorLogEntry[] {
    return [...this.entries];
  }

  addError(error: unknown): void {
    const { name, message, stack } = (error ?? {}) as Partial<Error>;
    const entry = redact({
      message: message || String(error),
      type: name,
      data: stack,
      time: Date.now(),
    }) as CoreErrorLogEntry;
    this.entries = [entry, ...this.entries].slice(0, MOST_ENTRIES);
  }
}

export const CoreErrorLogStore = makeSingleton(CoreErrorLogStoreService);

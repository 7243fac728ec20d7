import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { redact } from '@/services/util/redact';

/** The newest ones tell most. */
const MOST_ENTRIES = 50;

export interface CoreErrorLogEntry {
  message: string;
  /** The function of the site that was called. */
  method?: string;
  type?: string;
  data?: unknown;
  /** In milliseconds. */
  time?: number;
}

/** What went wrong since the app was opened and would help those who look into it, without any secrets. The newest comes first. */
@Injectable({ providedIn: 'root' })
export class CoreErrorLogStoreService {
  private entries: CoreErrorLogEntry[] = [];

  getErrorLogs(): CoreErrorLogEntry[] {
    return [...this.entries];
  }

  /** One that nobody caught. */
  addError(error: unknown): void {
    const { name, message, stack } = (error ?? {}) as Partial<Error>;
    this.add({ message: message || String(error), type: name, data: stack });
  }

  /** What a site has refused. What is asked for again and again has one entry. */
  addRefusal(
    method: string,
    { message, errorcode, debug }: { message: string; errorcode: string; debug?: object },
  ): void {
    this.entries = this.entries.filter(
      (entry) => entry.method !== method || entry.type !== errorcode,
    );
    this.add({ message, method, type: errorcode, data: debug });
  }

  private add(entry: CoreErrorLogEntry): void {
    const safeEntry = redact({ ...entry, time: Date.now() }) as CoreErrorLogEntry;
    this.entries = [safeEntry, ...this.entries].slice(0, MOST_ENTRIES);
  }
}

export const CoreErrorLogStore = makeSingleton(CoreErrorLogStoreService);

import { Injectable, signal } from '@angular/core';
import {
  debounceTime,
  distinctUntilChanged,
  EMPTY,
  filter,
  fromEvent,
  map,
  merge,
  type Observable,
  Subject,
} from 'rxjs';

import { makeSingleton } from './singleton';
import { inUiZone } from './ui-zone';

/** What some browsers tell about the connection. */
interface ConnectionInformation extends EventTarget {
  type?: string;
  effectiveType?: string;
  saveData?: boolean;
}

/** Late answers that come within this time are told of together. In milliseconds. */
const TOGETHER = 300;

/** The state of the connection, and its changes. */
@Injectable({ providedIn: 'root' })
export class CoreNetworkProvider {
  private readonly changes = merge(
    fromEvent(window, 'online'),
    fromEvent(window, 'offline'),
    // Browsers also tell how fast they take it to be, again and again.
    this.connection
      ? fromEvent(this.connection, 'change').pipe(
          map(() => `${this.isNetworkAccessLimited()} ${this.isWifi()}`),
          distinctUntilChanged(),
        )
      : EMPTY,
  ).pipe(
    map(() => undefined),
    inUiZone,
  );

  private readonly isConnected = signal(navigator.onLine);

  private readonly answers = new Subject<void>();
  /** Emits whenever something has got through: the connection is back, or a site has answered. */
  readonly reached = merge(this.answers, this.changes.pipe(filter(() => this.isOnline())));

  /** Whether there is a connection, for templates and what else follows it. */
  readonly online = this.isConnected.asReadonly();

  private readonly late = new Subject<void>();
  /** Emits when a site has answered after people went on with what is stored: what they see may have changed. */
  readonly lateAnswers = this.late.pipe(debounceTime(TOGETHER));

  constructor() {
    this.changes.subscribe(() => this.isConnected.set(navigator.onLine));
  }

  /** Part of the start. A browser knows its connection at once; a native shell may have to ask. */
  async initialize(): Promise<void> {}

  isOnline(): boolean {
    return navigator.onLine;
  }

  /** Emits at every change of the connection; ask the other methods for its state then. */
  onChange(): Observable<void> {
    return this.changes;
  }

  /** A site has answered. Browsers call themselves online where nothing gets through. */
  noteAnswer(): void {
    this.answers.next();
  }

  noteLateAnswer(): void {
    this.late.next();
  }

  /** Whether the browser tells anything that `isNetworkAccessLimited` can go by. Many don't. */
  knowsLimits(): boolean {
    return !!this.connection;
  }

  /** Whether large downloads should wait: mobile data, a very slow connection, or the user saves data. */
  isNetworkAccessLimited(): boolean {
    const { type, effectiveType, saveData } = this.connection ?? {};

    return (
      this.isOnline() &&
      (!!saveData || type === 'cellular' || !!effectiveType?.match(/^(slow-)?2g$/))
    );
  }

  /** Whether the device is known to be on Wi-Fi. Many browsers don't tell. */
  isWifi(): boolean {
    return this.isOnline() && this.connection?.type === 'wifi';
  }

  private get connection(): ConnectionInformation | undefined {
    return (navigator as { connection?: ConnectionInformation }).connection;
  }
}

export const CoreNetwork = makeSingleton(CoreNetworkProvider);

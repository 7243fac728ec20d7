import { BehaviorSubject, type Observable, Subject } from 'rxjs';

import { beginTurn, endTurn, fallsAsleep } from '@/platform/tab-turn';
import { CoreLogger } from '@/services/util/logger';
import {
  type CoreDbState,
  DATABASES_LOCK,
  type DbFailure,
  type DbRequest,
  type DbResult,
  type FromWorker,
  type ToWorker,
} from './messages';
import { StartAnswers } from './start-answers';

/** What runs the SQL of this tab. */
export interface CoreDbConnection {
  readonly state: BehaviorSubject<CoreDbState>;
  /** Emits a moment before another tab gets them. */
  readonly leaving: Observable<unknown>;
  /** What went wrong, in the state "failed": for people who help. */
  readonly failure?: string;
  /** Whether the databases are only being made. They know nothing then. */
  readonly isFirstStart: boolean;
  /** Answers when the statements have run, however long the databases are elsewhere. */
  send(request: DbRequest): Promise<DbResult[]>;
  /** The same for the checks of `onTakenBack`, which calls that wait don't hold up. */
  sendAhead(request: DbRequest): Promise<DbResult[]>;
  takeOver(): void;
  onTakenBack(check: () => Promise<unknown>): void;
}

interface Call {
  request: DbRequest;
  isSent: boolean;
  resolve(results: DbResult[]): void;
  reject(error: Error): void;
}

/** How often to look whether the other tab is gone, in milliseconds. */
const LOOK_AGAIN = 1000;
/** A tab that is only reloaded has its databases back by then. */
const LOOKS_UNTIL_GONE = 4;

/** Runs SQL in a worker, which owns the databases of all tabs or leaves them to another one. */
class WorkerConnection implements CoreDbConnection {
  readonly state = new BehaviorSubject<CoreDbState>('starting');
  readonly leaving = new Subject<void>();
  failure?: string;

  private readonly logger = CoreLogger.getInstance('CoreDb');
  private readonly startAnswers = new StartAnswers();
  private worker?: Worker;
  /** Calls without an answer, oldest first. */
  private readonly calls = new Map<number, Call>();
  private readonly outbox: ToWorker[] = [];
  private readonly checks: (() => Promise<unknown>)[] = [];
  private lastId = 0;
  private hadDatabases = false;
  /** Whether this page was left while it had no databases, but a worker that looked for them. */
  private wasOpening = false;
  /** Grows whenever the databases leave this tab, so that a check that began before has no say. */
  private turn = 0;

  /** The databases keep browsers busy, so they open when the first screen is there, or when it can't do without them. */
  constructor(firstScreen?: Promise<unknown>) {
    void Promise.resolve(firstScreen).then(() => this.open());
    // Others save something in these two moments, so it comes last. The second one doesn't come where nobody saw the page.
    const letGo = () => this.letGo();
    addEventListener(
      'pagehide',
      () =>
        addEventListener(document.hidden ? 'pagehide' : 'visibilitychange', letGo, { once: true }),
      { capture: true },
    );
    addEventListener('pageshow', ({ persisted }) => {
      removeEventListener('visibilitychange', letGo);
      if (persisted) {
        this.comeBack();
      }
    });
    document.addEventListener('visibilitychange', () => {
      if (this.worker && fallsAsleep()) {
        this.post(document.hidden ? 'fall asleep' : 'take back');
      }
    });
  }

  /** Resolves when the first calls can have their answers. */
  get ready(): Promise<void> {
    return this.startAnswers.ready;
  }

  get isFirstStart(): boolean {
    return this.startAnswers.isFirstStart && this.state.value === 'starting';
  }

  async send(request: DbRequest): Promise<DbResult[]> {
    if (this.state.value !== 'starting' || this.hadDatabases) {
      return this.call(request, this.state.value === 'owned');
    }
    const answer = this.startAnswers.find(request);
    if (!answer && !this.isFirstStart) {
      this.open();
    }

    return answer ?? this.call(request, false);
  }

  sendAhead(request: DbRequest): Promise<DbResult[]> {
    return this.call(request, true);
  }

  takeOver(): void {
    if (this.state.value === 'failed') {
      this.worker?.terminate();
      this.worker = this.startWorker();
      this.state.next('starting');
    }
    this.post('take over');
  }

  onTakenBack(check: () => Promise<unknown>): void {
    this.checks.push(check);
  }

  /**
   * Browsers keep a page that was left for the way back. Safari puts it to sleep with its worker and all that this holds, and
   * some versions keep the lock of a worker whose page is gone.
   */
  private letGo(): void {
    if (this.state.value === 'owned') {
      this.post('let go');
      this.turn++;
      endTurn();
      this.state.next('left');
    } else if (this.worker) {
      // It may be about to get them, and would fall asleep with them. It has changed nothing yet.
      this.worker.terminate();
      this.worker = undefined;
      this.wasOpening = true;
    }
  }

  private comeBack(): void {
    if (this.state.value === 'left') {
      this.post('take back');
    } else if (this.wasOpening) {
      this.forgetSent();
      this.open();
    }
    this.wasOpening = false;
  }

  private open(): Worker {
    return (this.worker ??= this.startWorker());
  }

  private startWorker(): Worker {
    const worker = new Worker(new URL('./db.worker', import.meta.url), { type: 'module' });
    worker.onmessage = ({ data }: MessageEvent<FromWorker[]>) =>
      data.forEach((message) => this.receive(message));
    worker.onerror = (event) => this.fail(event.message);
    if (document.hidden && fallsAsleep()) {
      worker.postMessage(['fall asleep'] satisfies ToWorker[]);
    }
    return worker;
  }

  private call(request: DbRequest, isSent: boolean): Promise<DbResult[]> {
    return new Promise((resolve, reject) => {
      const id = ++this.lastId;
      this.calls.set(id, { request, isSent, resolve, reject });
      if (isSent) {
        this.post({ ...request, id });
      }
    });
  }

  /** What is asked in the same moment travels together, and so do the answers: screens are checked once for all of them. */
  private post(message: ToWorker): void {
    this.open();
    if (this.outbox.push(message) === 1) {
      queueMicrotask(() => this.empty(this.outbox.splice(0)));
    }
  }

  /** What can't travel, such as a value that is no data, fails by itself. */
  private empty(messages: ToWorker[]): void {
    try {
      this.open().postMessage(messages);
    } catch (error) {
      if (messages.length > 1) {
        messages.forEach((message) => this.empty([message]));
      } else if (typeof messages[0] === 'object') {
        this.calls.get(messages[0].id)?.reject(error as Error);
        this.calls.delete(messages[0].id);
      }
    }
  }

  private receive(message: FromWorker): void {
    if (message === 'leaving') {
      this.leaving.next();
      return;
    }
    if ('state' in message) {
      if (message.state === 'owned') {
        void this.resume();
      } else if (message.state === 'failed') {
        this.fail(message.reason);
      } else {
        this.leave(message.state);
        if (message.state === 'elsewhere') {
          void this.takeWhenFree();
        }
      }
      return;
    }

    const call = this.calls.get(message.id);
    this.calls.delete(message.id);
    if ('results' in message) {
      call?.resolve(message.results);
    } else {
      call?.reject(toError(message.error));
    }
  }

  private async resume(): Promise<void> {
    const turn = this.turn;
    try {
      await (this.hadDatabases
        ? Promise.all(this.checks.map((check) => check()))
        : this.startAnswers.check((request) => this.sendAhead(request)));
    } catch (error) {
      return this.fail(String(error));
    }
    if (turn === this.turn) {
      this.hadDatabases = true;
      beginTurn();
      this.state.next('owned');
      this.calls.forEach((call, id) => {
        if (!call.isSent) {
          call.isSent = true;
          this.post({ ...call.request, id });
        }
      });
    }
  }

  /** Takes the databases back when the other tab was closed, once somebody looks at this one. */
  private async takeWhenFree(): Promise<void> {
    const { turn } = this;
    let freeLooks = 0;
    while (this.state.value === 'elsewhere' && turn === this.turn) {
      if (freeLooks === LOOKS_UNTIL_GONE) {
        return this.takeOver();
      }
      await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN));
      const { held = [] } = await navigator.locks.query();
      const isFree = !document.hidden && !held.some(({ name }) => name === DATABASES_LOCK);
      freeLooks = isFree ? freeLooks + 1 : 0;
    }
  }

  private fail(reason = ''): void {
    this.logger.error('The databases could not be opened', reason);
    this.failure = reason;
    this.leave('failed');
  }

  /** The worker has answered every call that it ran, so the others can be sent again later. */
  private leave(state: CoreDbState): void {
    endTurn();
    this.forgetSent();
    this.state.next(state);
  }

  private forgetSent(): void {
    this.turn++;
    this.calls.forEach((call) => (call.isSent = false));
  }
}

function toError({ name, message }: DbFailure): Error {
  return Object.assign(new Error(message), { name });
}

let connection: WorkerConnection | undefined;

/** Looks after the databases from before the framework is there, see `WorkerConnection`. */
export function startDatabases(firstScreen?: Promise<unknown>): WorkerConnection {
  return (connection ??= new WorkerConnection(firstScreen));
}

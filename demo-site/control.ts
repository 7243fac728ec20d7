import type {
  SiteAnswerOf,
  SiteFunctionName,
  SiteParams,
} from '../src/services/sites/protocol.contract.ts';
import type { ControlAction, ControlAnswer, ControlParams } from './core/control-requests.ts';
import type { Mail, ReceivedCall } from './core/site.ts';
import type { NewNotification, Push } from './notifications/data.ts';

/** A function of the site, or another kind of request; "*" stands for all of them. */
export type Target = SiteFunctionName | 'token' | 'upload' | 'file' | 'page' | '*';

/**
 * Lets a test play the site's part: `new DemoSiteControl('http://localhost:8101/my-test')`.
 * Faults meet the next call only, unless `times` says otherwise; `Infinity` means until the next reset.
 */
export class DemoSiteControl {
  readonly url: string;

  constructor(url: string) {
    this.url = url;
  }

  /** Starts over from the seed. */
  async reset(): Promise<void> {
    await this.send('reset', undefined);
  }

  /** The site refuses the call. */
  async fail(
    target: Target,
    errorcode: string,
    options: { message?: string; times?: number } = {},
  ) {
    await this.fault(target, 'fail', { errorcode, ...options });
  }

  /**
   * The connection ends without an answer. With `afterWork`, the site has done what was asked, and half of a file has
   * arrived.
   */
  async drop(target: Target, options: { afterWork?: boolean; times?: number } = {}) {
    await this.fault(target, options.afterWork ? 'dropAfter' : 'drop', { times: options.times });
  }

  /** The answer never comes. */
  async hang(target: Target, times?: number) {
    await this.fault(target, 'hang', { times });
  }

  async delay(target: Target, milliseconds: number, times?: number) {
    await this.fault(target, 'delay', { milliseconds, times });
  }

  /** Ends all faults. */
  async clearFaults(): Promise<void> {
    await this.send('clearFaults', undefined);
  }

  /** Takes the site off the net, or back. */
  async setUnreachable(unreachable: boolean): Promise<void> {
    await this.configure({ unreachable });
  }

  /** Changes the release, the configuration, the functions on offer and whatever else a site is set up with. */
  async configure(change: ControlParams<'configure'>): Promise<void> {
    await this.send('configure', change);
  }

  async moveClock(seconds: number): Promise<void> {
    await this.send('moveClock', { seconds });
  }

  /** Tokens stop working: somebody's, or everybody's. */
  async endSessions(username?: string): Promise<void> {
    await this.send('endSessions', { username });
  }

  /** Suspends somebody, makes them choose a new password (`condition`), and the like. */
  async changePerson(
    username: string,
    change: ControlParams<'changePerson'>['change'],
  ): Promise<void> {
    await this.send('changePerson', { username, change });
  }

  /** The calls that have come in since the last reset, in order; of one function, or all. */
  async calls(name?: SiteFunctionName): Promise<ReceivedCall[]> {
    const calls = await this.send('calls', undefined);
    return name ? calls.filter((call) => call.function === name) : calls;
  }

  /** The e-mails that the site would have sent. */
  async mails(): Promise<Mail[]> {
    return this.send('mails', undefined);
  }

  /** Has something happen that somebody is told of. */
  async notify(username: string, news: Partial<Omit<NewNotification, 'to'>> = {}): Promise<void> {
    const usual = { subject: 'News', text: '<p>News</p>', component: 'tavrek', name: 'notices' };
    await this.send('notify', { username, ...usual, ...news });
  }

  /** What the site has sent to devices, oldest first. There is no push service here: bring it to the browser. */
  async pushes(): Promise<Push[]> {
    return this.send('pushes', undefined);
  }

  /** Calls a function as somebody else. */
  async callAs<Name extends SiteFunctionName>(
    username: string,
    name: Name,
    params: SiteParams<Name>,
  ): Promise<SiteAnswerOf<Name>> {
    const call = { username, function: name, params: params as Record<string, unknown> };
    const answer = await this.send('act', call);
    return answer as SiteAnswerOf<Name>;
  }

  private async fault(
    target: Target,
    kind: ControlParams<'fault'>['kind'],
    options: Partial<ControlParams<'fault'>>,
  ): Promise<void> {
    const times = options.times === Infinity ? undefined : (options.times ?? 1);
    await this.send('fault', { ...options, function: target, kind, times });
  }

  private async send<Action extends ControlAction>(
    action: Action,
    params: ControlParams<Action>,
  ): Promise<ControlAnswer<Action>> {
    const response = await fetch(`${this.url}/_control/${action}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(params ?? {}),
    });
    if (!response.ok) {
      throw new Error(`The site at ${this.url} doesn't let tests control it.`);
    }
    const result = await response.json();
    if (result.error) {
      throw new Error(`${action}: ${result.error.errorcode} (${result.error.message})`);
    }
    return result.answer;
  }
}

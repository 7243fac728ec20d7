import type { ServerResponse } from 'node:http';
import type { Fault } from './faults.ts';
import { readRecord, sendJson, type SiteRequest } from './http.ts';
import { notificationsData, notify, type NewNotification } from '../notifications/data.ts';
import type { Person } from './people.ts';
import { Refusal, refuse } from './refusal.ts';
import { endSessions } from './secrets.ts';
import { callFunction } from './services.ts';
import type { SiteSettings } from './settings.ts';
import type { DemoSite } from './site.ts';
import type { Language } from './text.ts';

type PersonChange = Partial<Omit<Person, 'id' | 'password' | 'picture'>>;

/** What tests can do to a site: each takes one record. `DemoSiteControl` is the client. */
const actions = {
  reset: (site: DemoSite) => site.reset(),
  fault: (site: DemoSite, fault: Fault) => site.faults.add(fault),
  clearFaults: (site: DemoSite) => site.faults.clear(),
  configure: (site: DemoSite, change: Partial<SiteSettings>) => site.configure(change),
  moveClock: (site: DemoSite, { seconds }: { seconds: number }) => {
    site.state.clockOffset += seconds;
  },
  endSessions: (site: DemoSite, { username }: { username?: string }) =>
    endSessions(site, username === undefined ? undefined : personNamed(site, username).id),
  changePerson: (
    site: DemoSite,
    { username, change }: { username: string; change: PersonChange },
  ) => {
    Object.assign(personNamed(site, username), change);
  },
  calls: (site: DemoSite) => site.received,
  mails: (site: DemoSite) => site.mails,
  notify: (
    site: DemoSite,
    { username, ...news }: { username: string } & Omit<NewNotification, 'to'>,
  ) => notify(site, { ...news, to: personNamed(site, username).id }),
  pushes: (site: DemoSite) => site.dataOf(notificationsData).pushes,
  act: (
    site: DemoSite,
    call: {
      username: string;
      function: string;
      params: Record<string, unknown>;
      language?: Language;
    },
  ) =>
    callFunction(site, call.function, call.params, {
      user: personNamed(site, call.username),
      language: call.language ?? 'en',
    }),
};

export type ControlAction = keyof typeof actions;
export type ControlParams<Action extends ControlAction> = Parameters<(typeof actions)[Action]>[1];
export type ControlAnswer<Action extends ControlAction> = Awaited<
  ReturnType<(typeof actions)[Action]>
>;

/** Answers `_control/<action>`, for programs on this machine only. */
export async function answerControl(
  site: DemoSite,
  request: SiteRequest,
  response: ServerResponse,
): Promise<void> {
  const { headers, socket } = request.incoming;
  const isLocal = /^(::1|(::ffff:)?127\.\d+\.\d+\.\d+)$/.test(socket.remoteAddress ?? '');
  // Pages of other sites can't send JSON without being asked first, and nobody answers that question.
  if (!isLocal || headers['content-type'] !== 'application/json') {
    response.writeHead(403).end();
    return;
  }
  const [, , name] = request.path.split('/');
  try {
    if (!Object.hasOwn(actions, name)) {
      refuse('unknownfunction');
    }
    const action = actions[name as ControlAction] as (site: DemoSite, params: unknown) => unknown;
    sendJson(response, {
      answer: (await action(site, await readRecord(request.incoming))) ?? null,
    });
  } catch (error) {
    if (!(error instanceof Refusal)) {
      throw error;
    }
    sendJson(response, { error: error.record('en') });
  }
}

function personNamed(site: DemoSite, username: string): Person {
  return site.personNamed(username) ?? refuse('invalidrecord', `Nobody is called “${username}”.`);
}

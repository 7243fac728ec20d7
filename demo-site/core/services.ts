import {
  SITE_BATCH_LIMIT,
  type SiteAnswer,
  type SiteBatch,
  type SiteTokens,
  type SiteUploadedFile,
} from '../../src/services/sites/protocol.contract.ts';
import type { Call } from '../feature.ts';
import { saveDraft } from './drafts.ts';
import { DroppedConnection, meet } from './faults.ts';
import { readForm, readRecord, type SiteRequest } from './http.ts';
import { bearerToken, checkLogin, issueTokens, requireSession, signedInPerson } from './login.ts';
import type { Person } from './people.ts';
import { need, refuse, Refusal } from './refusal.ts';
import type { DemoSite } from './site.ts';
import { languageOf, type Language } from './text.ts';
import { doOnce } from './writes.ts';

type Handler = (params: Record<string, unknown>, call: Call) => unknown;

/** Answers what apps ask at `webservice/...`. */
export async function answerService(site: DemoSite, request: SiteRequest): Promise<unknown> {
  const language = languageOf(request.incoming.headers['accept-language']);
  const [, , kind, name] = request.path.split('/');
  if (kind !== 'batch') {
    return answerOf(() => answerOne(site, request, kind, name, language), language);
  }
  const batch = await answerOf(() => readBatch(site, request), language);
  if ('error' in batch) {
    return batch;
  }
  const { calls, user } = batch.answer;
  return Promise.all(
    calls.map((call) =>
      answerOf(() => callFunction(site, call.function, call.params, { language, user }), language),
    ),
  );
}

async function answerOne(
  site: DemoSite,
  request: SiteRequest,
  kind: string,
  name: string,
  language: Language,
): Promise<unknown> {
  refuseApp(site, kind);
  const token = bearerToken(request);
  if (kind === 'upload') {
    return withFaults(site, 'upload', () => takeUpload(site, request, token));
  }
  const params = await readRecord(request.incoming);
  if (kind === 'token') {
    return withFaults(site, 'token', () => giveTokens(site, params));
  }
  return kind === 'call'
    ? callFunction(site, name, params, { language, token, writeKey: writeKeyOf(request) })
    : refuse('unknownfunction');
}

async function readBatch(site: DemoSite, request: SiteRequest) {
  refuseApp(site, 'batch');
  const { calls } = await readRecord(request.incoming);
  const user = requireSession(site, bearerToken(request));
  return isBatch(calls) ? { calls, user } : refuse('invalidparameter');
}

/** Runs a function as the app would get it: faults, rights and all. */
export async function callFunction(
  site: DemoSite,
  name: string,
  params: Record<string, unknown>,
  caller: { language: Language; token?: string; user?: Person; writeKey?: string },
): Promise<unknown> {
  const user = caller.user ?? signedInPerson(site, caller.token);
  site.received.push({
    time: site.now,
    username: user?.username,
    function: name,
    params: withoutSecrets(params),
  });
  return withFaults(site, name, async () => {
    const { feature, handler, open } = findFunction(site, name);
    const call = site.call(feature, caller.language) as Call;
    if (!open) {
      call.user = user ?? refuse('sessionended');
      call.user.lastaccess = site.now;
      if (call.user.condition && !feature.unconditional?.some((entry) => entry === name)) {
        refuse(call.user.condition);
      }
    }
    try {
      const work = () => handler(params, call);
      const { writeKey } = caller;
      return (await (writeKey && user ? doOnce(site, user, writeKey, work) : work())) ?? null;
    } catch (error) {
      throw open ? offered(error) : error;
    }
  });
}

function writeKeyOf({ incoming }: SiteRequest): string | undefined {
  return [incoming.headers['write-key']].flat()[0];
}

/** The functions that this site offers. */
export function offeredFunctions(site: DemoSite): string[] {
  return site.features
    .flatMap((feature) => [
      ...Object.keys(feature.functions ?? {}),
      ...Object.keys(feature.openFunctions ?? {}),
    ])
    .filter((name) => isOffered(site, name));
}

function giveTokens(site: DemoSite, login: Record<string, unknown>): SiteTokens {
  need(login, 'username', 'password', 'service');
  const person = checkLogin(site, String(login.username), String(login.password));
  if (login.service !== 'tavrek_mobile_app') {
    refuse('unknownfunction');
  }
  if (person.condition === 'forcepasswordchangenotice') {
    refuse(person.condition);
  }
  return issueTokens(site, person);
}

async function takeUpload(
  site: DemoSite,
  request: SiteRequest,
  token: string | undefined,
): Promise<SiteUploadedFile> {
  const user = requireSession(site, token);
  const file = (await readForm(request.incoming)).get('file');
  if (!(file instanceof File)) {
    refuse('invalidparameter');
  }
  const content = new Uint8Array(await file.arrayBuffer());
  return saveDraft(site, user, Number(request.query.get('itemid')) || 0, file.name, content);
}

function findFunction(site: DemoSite, name: string) {
  for (const feature of site.features) {
    for (const open of [false, true]) {
      const functions = (open ? feature.openFunctions : feature.functions) ?? {};
      if (Object.hasOwn(functions, name) && isOffered(site, name)) {
        return { feature, open, handler: functions[name as keyof typeof functions] as Handler };
      }
    }
  }
  return refuse('unknownfunction');
}

function isOffered(site: DemoSite, name: string): boolean {
  const since = site.features
    .map((feature) => (feature.since as Record<string, string> | undefined)?.[name])
    .find(Boolean);
  return (
    !site.settings.withoutFunctions.includes(name) &&
    (!since || isRelease(site.settings.release, since))
  );
}

/** Whether a release is this one or a later one. */
function isRelease(release: string, since: string): boolean {
  return release.localeCompare(since, 'en', { numeric: true }) >= 0;
}

/** Some sites turn the app away: two kinds at once, the others when somebody signs in. */
function refuseApp(site: DemoSite, kind: string): void {
  const code = site.settings.refusesApp;
  if (code && (kind === 'token' || code.endsWith('notenabled'))) {
    throw new Refusal(
      code,
      {
        en: 'This site doesn’t let the app in. Please use your browser.',
        id: 'Situs ini belum bisa dibuka lewat aplikasi. Silakan gunakan peramban.',
      },
      { code, details: `The site answered “${code}”.` },
    );
  }
}

async function withFaults<Answer>(
  site: DemoSite,
  name: string,
  work: () => Answer | Promise<Answer>,
): Promise<Answer> {
  const fault = site.faults.take(name);
  await meet(fault);
  const answer = await work();
  if (fault?.kind === 'dropAfter') {
    throw new DroppedConnection();
  }
  return answer;
}

async function answerOf<Answer>(
  work: () => Promise<Answer>,
  language: Language,
): Promise<SiteAnswer<Answer>> {
  try {
    return { answer: await work() };
  } catch (error) {
    return { error: refusalOf(error).record(language) };
  }
}

/** A refusal stays one; anything else is a fault in the demo site, and is told as such. */
function refusalOf(error: unknown): Refusal {
  if (error instanceof DroppedConnection) {
    throw error;
  }
  if (error instanceof Refusal) {
    return error;
  }
  console.error(error);
  return new Refusal('servererror', undefined, { details: String(error) });
}

function offered(error: unknown): unknown {
  if (error instanceof Refusal) {
    error.available = 1;
  }
  return error;
}

function isBatch(calls: unknown): calls is SiteBatch['calls'] {
  return (
    Array.isArray(calls) &&
    calls.length <= SITE_BATCH_LIMIT &&
    calls.every((call) => typeof call?.function === 'string' && typeof call.params === 'object')
  );
}

function withoutSecrets(params: Record<string, unknown>): Record<string, unknown> {
  const { password, privatetoken, ...rest } = params;
  return rest;
}

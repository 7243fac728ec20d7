import { Injectable } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { makeSingleton } from '@/platform/singleton';
import { CoreErrorLogStore } from '@/services/errors/error-log';
import { CoreError } from '@/services/errors/errors';
import { CoreLogger } from '@/services/util/logger';
import { currentLocale } from '@/services/util/numbers';
import { notReachedError, refusalError, SiteClosedError } from './failures';
import { withoutNulls } from './null-members';
import { SITE_CLOSED_STATUSES } from './protocol.contract';
import type {
  SiteAnswer,
  SiteAnswerOf,
  SiteBatchAnswer,
  SiteFunctionName,
  SiteParams,
  SiteRefusal,
  SiteTokenRequest,
  SiteTokens,
  SiteUploadedFile,
} from './protocol.contract';
import type { CoreSitePublicConfigRecord } from './public-config.contract';

/** After this time a call counts as unanswered. Long, since a site may have done what it was told all the same. */
const TIME_LIMIT = 60_000;
/** A small write that may be sent once more isn't worth that wait. */
const SHORT_TIME_LIMIT = 15_000;
/** Up to so many characters, a write is small. */
const SMALL_WRITE = 20_000;
/** Uploads have more time: nobody's connection is slower than this many bytes in a millisecond. */
const SLOWEST_UPLOAD = 5;
/** People wait while an address is tried out, and there may be others to try. */
const LOOK_TIME_LIMIT = 15_000;
const PUBLIC_CONFIG_PATH = '/webservice/call/tool_mobile_get_public_config';

/** A function of a site with its parameters. */
export interface SiteCall {
  function: string;
  params: unknown;
}

export interface SiteWriteOptions {
  /** Lets the site know a write again; see `WriteJournal`. */
  writeKey?: string;
  /** Whether it does no harm to send it once more, should no answer come. */
  canRepeat?: boolean;
  /** Whether it changes nothing that matters: it goes without a key, which sites keep for long with the answer. */
  onlyAsks?: boolean;
  /** For plug-ins, which know themselves what their sites mean by null. */
  keepsNulls?: boolean;
}

interface PostOptions {
  token?: string;
  writeKey?: string;
  findMoved?: boolean;
  timeLimit?: number;
}

/** The wire between the app and sites. Signed-in calls go through the site object. */
@Injectable({ providedIn: 'root' })
export class CoreWSProvider {
  private readonly logger = CoreLogger.getInstance('CoreWSProvider');
  /** Where the short time wasn't enough. The next try has the long one, or a slow site would never get through. */
  private readonly slowUrls = new Set<string>();

  /** Calls a function that needs no token. `noLogin` tells that it never had one, as at the app's own services. */
  callAjax<Name extends SiteFunctionName>(
    wsFunction: Name,
    params: SiteParams<Name>,
    options: { siteUrl: string; noLogin?: boolean },
  ): Promise<SiteAnswerOf<Name>> {
    const siteUrl = options.siteUrl.replace(/\/+$/, '');

    return this.call(siteUrl, { function: wsFunction, params }) as Promise<SiteAnswerOf<Name>>;
  }

  /** Calls one function of a site. */
  async call(
    siteUrl: string,
    call: SiteCall,
    token?: string,
    { writeKey, canRepeat, keepsNulls }: SiteWriteOptions = {},
  ): Promise<unknown> {
    const url = `${siteUrl}/webservice/call/${call.function}`;
    const isShort =
      canRepeat && !this.slowUrls.delete(url) && JSON.stringify(call).length <= SMALL_WRITE;
    const timeLimit = isShort ? SHORT_TIME_LIMIT : TIME_LIMIT;
    const timer = canRepeat
      ? setTimeout(() => this.slowUrls.add(url), SHORT_TIME_LIMIT)
      : undefined;
    try {
      const options = { token, writeKey, timeLimit };

      const answer = await this.post(url, call.params, isAnswer, options);

      return answerOf(answer, call.function, keepsNulls);
    } finally {
      clearTimeout(timer);
    }
  }

  /** Puts a file into a draft area of the person whose token it is; 0 makes a new one. */
  async upload(
    siteUrl: string,
    { itemid, filename, content }: { itemid: number; filename: string; content: Blob },
    token: string,
  ): Promise<SiteUploadedFile> {
    const form = new FormData();
    form.append('file', content, filename);
    const url = `${siteUrl}/webservice/upload?itemid=${itemid}`;
    const timeLimit = TIME_LIMIT + content.size / SLOWEST_UPLOAD;

    const options = { token, timeLimit };

    return answerOf(await this.post(url, form, isAnswer<SiteUploadedFile>, options), 'upload');
  }

  /** Calls several functions at once. Each has its own answer, in the same order. */
  async callBatch(siteUrl: string, calls: SiteCall[], token: string): Promise<SiteAnswer[]> {
    const isBatchAnswer = (answer: unknown): answer is SiteBatchAnswer =>
      Array.isArray(answer)
        ? answer.length === calls.length && answer.every(isAnswer)
        : isAnswer(answer) && 'error' in answer;
    const answer = await this.post(`${siteUrl}/webservice/batch`, { calls }, isBatchAnswer, {
      token,
    });

    return Array.isArray(answer) ? answer : answerOf(answer, 'batch');
  }

  /** Gets tokens for a user name and password. */
  async requestTokens(siteUrl: string, login: SiteTokenRequest): Promise<SiteTokens> {
    const url = `${siteUrl}/webservice/token`;

    return answerOf(await this.post(url, login, isAnswer<SiteTokens>), 'token');
  }

  /** Asks what is at an address. Fails with `SiteMovedError` when the site is at another one. */
  async getPublicConfig(siteUrl: string): Promise<CoreSitePublicConfigRecord> {
    const url = siteUrl + PUBLIC_CONFIG_PATH;
    const answer = await this.post(url, {}, isAnswer<CoreSitePublicConfigRecord>, {
      findMoved: true,
      timeLimit: LOOK_TIME_LIMIT,
    });

    return answerOf(answer, 'tool_mobile_get_public_config');
  }

  /** Sends a plain request, with the data as form fields. */
  async sendHTTPRequest(
    url: string,
    options: {
      method: 'get' | 'post';
      responseType?: 'text' | 'json';
      data?: Record<string, string | number | boolean>;
    },
  ): Promise<{ status: number; body: unknown }> {
    const fields = Object.entries(options.data ?? {}).map(([name, value]) => [name, String(value)]);
    const response = await fetch(url, {
      method: options.method,
      body: options.data && new URLSearchParams(fields),
    });

    return { status: response.status, body: await response[options.responseType ?? 'text']() };
  }

  private async post<Answer>(
    url: string,
    body: unknown,
    isExpected: (answer: unknown) => answer is Answer,
    { token, writeKey, findMoved = false, timeLimit = TIME_LIMIT }: PostOptions = {},
  ): Promise<Answer> {
    const isForm = body instanceof FormData;
    const abort = new AbortController();
    const timer = setTimeout(() => abort.abort(), timeLimit);
    try {
      const response = await fetch(url, {
        method: 'POST',
        headers: {
          ...(!isForm && { 'Content-Type': 'application/json' }),
          'Accept-Language': currentLocale(),
          ...(token && { Authorization: `Bearer ${token}` }),
          ...(writeKey && { 'Write-Key': writeKey }),
        },
        body: isForm ? body : JSON.stringify(body),
        signal: abort.signal,
        credentials: 'omit',
        // On its way to another address, a call may lose what it carries or take its token to strangers.
        redirect: findMoved ? 'follow' : 'error',
      });
      if (response.redirected) {
        throw new SiteMovedError(response.url);
      }
      const isClosed = SITE_CLOSED_STATUSES.includes(response.status);
      const answer: unknown = await response.json().catch((error) => {
        throw isClosed ? new SiteClosedError() : error;
      });
      if (isClosed) {
        // Whatever it calls that, it says nothing of what was sent.
        throw new SiteClosedError((answer as { error?: Partial<SiteRefusal> })?.error?.message);
      }
      if (isExpected(answer)) {
        CoreNetwork.noteAnswer();
        return answer;
      }
      throw new Error('This is no answer of a site');
    } catch (error) {
      if (error instanceof SiteMovedError || error instanceof SiteClosedError) {
        throw error;
      }
      this.logger.warn(`No answer from ${url}`, error);
      throw notReachedError();
    } finally {
      clearTimeout(timer);
    }
  }
}

export const CoreWS = makeSingleton(CoreWSProvider);

/** The site that was asked is at another address. */
export class SiteMovedError extends CoreError {
  readonly siteUrl: string;

  constructor(url: string) {
    super();
    const { origin, pathname } = new URL(url);
    this.siteUrl = (origin + pathname).replace(PUBLIC_CONFIG_PATH, '').replace(/\/+$/, '');
  }
}

/** The answer of a function, or its refusal as an error. */
export function answerOf<Answer>(
  answer: SiteAnswer<Answer>,
  name: string,
  keepsNulls = false,
): Answer {
  if ('error' in answer) {
    CoreErrorLogStore.addRefusal(name, answer.error);
    throw refusalError(answer.error);
  }

  return keepsNulls ? answer.answer : withoutNulls(answer.answer);
}

/** Anything else didn't come from a site: it may be the page of a hotel's network, or the error of a server in between. */
function isAnswer<Answer>(answer: unknown): answer is SiteAnswer<Answer> {
  const { error } = (answer ?? {}) as { error?: Partial<SiteRefusal> };

  return typeof answer === 'object' && !!answer && ('answer' in answer || !!error?.errorcode);
}

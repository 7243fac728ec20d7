import type {
  SiteAnswer,
  SiteAnswerOf,
  SiteFunctionName,
  SiteParams,
} from '@/services/sites/protocol.contract';
import type { CoreSiteInfoRecord } from '@/services/sites/site.contract';

/** Thrown by an answer, it makes the site refuse the call with this code. */
export class Refusal extends Error {}

export interface ReceivedCall {
  url: string;
  token?: string;
}

type Answers = {
  [Name in SiteFunctionName]?: (
    params: SiteParams<Name>,
    call: ReceivedCall,
  ) => SiteAnswerOf<Name> | Promise<SiteAnswerOf<Name>>;
};

/** Takes the place of all sites in unit tests: answers `fetch` by the real protocol, with what the test gives. */
export class TestSites {
  /** The names of the functions that were called, each request in a list of its own. */
  readonly requests: string[][] = [];
  /** Makes requests fail as they do without a connection. */
  isOffline = false;
  answers: Answers = {
    core_site_get_info: (_, { url }) => siteInfo(url),
    core_site_get_config: () => ({}),
  };

  constructor() {
    vi.stubGlobal('fetch', (url: string, request: RequestInit) => this.answer(url, request));
  }

  private async answer(address: string, { body, headers }: RequestInit): Promise<Response> {
    const [, url, path] = /^(.*)\/webservice\/(.*)$/.exec(address)!;
    const token = new Headers(headers).get('Authorization')?.replace('Bearer ', '');
    const sent = JSON.parse(String(body));
    const calls: { function: string; params: object }[] =
      path === 'batch' ? sent.calls : [{ function: path.replace('call/', ''), params: sent }];
    this.requests.push(calls.map((call) => call.function));
    if (this.isOffline) {
      throw new TypeError('Failed to fetch');
    }

    const answers = await Promise.all(
      calls.map((call) => this.call(call.function, call.params, { url, token })),
    );
    return Response.json(path === 'batch' ? answers : answers[0]);
  }

  private async call(name: string, params: object, call: ReceivedCall): Promise<SiteAnswer> {
    const answer = this.answers[name as SiteFunctionName] as
      ((params: object, call: ReceivedCall) => unknown) | undefined;
    try {
      if (!answer) {
        throw new Refusal('unknownfunction');
      }
      return { answer: (await answer(params, call)) ?? null };
    } catch (error) {
      if (error instanceof Refusal) {
        return { error: { errorcode: error.message, message: `Refused: ${error.message}` } };
      }
      throw error;
    }
  }
}

/** Site information with a person whose id is 5. */
export function siteInfo(
  siteurl: string,
  changes: Partial<CoreSiteInfoRecord> = {},
): CoreSiteInfoRecord {
  return {
    sitename: 'School',
    siteurl,
    release: '4.5',
    theme: 'school',
    sitehomeid: 1,
    userid: 5,
    username: 'ani',
    fullname: 'Ani Wijaya',
    firstname: 'Ani',
    lastname: 'Wijaya',
    userpictureurl: '',
    functions: [],
    ...changes,
  };
}

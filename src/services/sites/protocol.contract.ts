/**
 * How the app and a site talk. Both sides are written against these types.
 *
 * - `POST <site>/webservice/call/<function>`: the parameters as JSON, answered by a `SiteAnswer`.
 * - `POST <site>/webservice/batch`: a `SiteBatch` of reads, answered by a `SiteBatchAnswer`.
 * - `POST <site>/webservice/token`: a `SiteTokenRequest`, answered by a `SiteAnswer<SiteTokens>`.
 * - `POST <site>/webservice/upload?itemid=<draft area>`: a form with one `file`, answered by a `SiteAnswer<SiteUploadedFile>`.
 *
 * A write may carry the header `Write-Key` with a random text. The site does each key once: should the same call come
 * again, it gives the answer that it gave before. When no answer came back, `core_site_get_write_outcome` tells what
 * became of the write. Sites remember keys for 90 days at least.
 *
 * The token travels in the header `Authorization: Bearer <token>`, never in an address. Functions that need no login go without.
 * The header `Accept-Language` gives the app's language. Times are in seconds. Functions are named after their
 * component and what they do. A refusal is an answer like any other (status 200): what has another form,
 * or no form at all, didn't come from a site, and counts as "not reached".
 *
 * Files: `<site>/pluginfile/<context>/<component>/<area>/<item>/<path>` with the token in the header, or
 * `<site>/tokenpluginfile/<file key>/<context>/...` for elements that can't send headers. The file key is
 * `userprivateaccesskey` of the site information; it opens files and nothing else. Ranges are served.
 * A file that can't be had is answered with status 403 or 404.
 *
 * A site that is closed for maintenance answers everything with status 503, and may say more in a refusal with the code
 * "sitemaintenance". What was sent to it counts as not reached.
 *
 * A site that has moved redirects; its public configuration names the address to use from then on.
 */
declare global {
  /** The functions that sites offer, each declared by the feature that calls it, in its `*.contract.ts`. */
  // eslint-disable-next-line @typescript-eslint/no-empty-object-type
  interface SiteFunctions {}
}

/** One entry of `SiteFunctions`. */
export interface SiteFunction<Params extends object = Record<string, unknown>, Answer = unknown> {
  params: Params;
  answer: Answer;
}

/** The answer of functions that have nothing to tell but that it was done. */
export interface SiteDone {
  status: boolean;
}

export type SiteFunctionName = keyof SiteFunctions;
export type SiteParams<Name extends SiteFunctionName> = SiteFunctions[Name] extends {
  params: infer Params extends object;
}
  ? Params
  : never;
export type SiteAnswerOf<Name extends SiteFunctionName> = SiteFunctions[Name] extends {
  answer: infer Answer;
}
  ? Answer
  : never;

export interface SiteRefusal {
  errorcode: string;
  message: string;
  debug?: { code?: string; details: string };
  /** On refusals of functions that need no login: 1, since the site offers the function. */
  available?: number;
}

/**
 * Refusals that say something about the session, not about what was sent:
 * once the person has dealt with it, the same call goes through.
 */
export const SITE_CONDITIONS = [
  'sessionended',
  'forcepasswordchangenotice',
  'policynotagreed',
  'profileincomplete',
] as const;

/** How a site answers that is closed for maintenance, or has too much to do; or the web server in front of it. */
export const SITE_CLOSED = 'sitemaintenance';
export const SITE_CLOSED_STATUSES = [429, 502, 503, 504];

/** Members in which null says something, such as "not known yet". Any other one that is null counts as absent. */
export const TELLING_NULLS: ReadonlySet<string> = new Set([
  'avescore',
  'avetime',
  'completed',
  'highscore',
  'hightime',
  'lowscore',
  'lowtime',
  'success',
]);

export type SiteAnswer<Answer = unknown> = { answer: Answer } | { error: SiteRefusal };

export interface SiteBatch {
  calls: { function: string; params: Record<string, unknown> }[];
}

export const SITE_BATCH_LIMIT = 10;

/** One answer for each call, in the same order; or one refusal of the batch as a whole, as for an ended session. */
export type SiteBatchAnswer = SiteAnswer[] | { error: SiteRefusal };

export interface SiteTokenRequest {
  username: string;
  password: string;
  service: string;
}

export interface SiteTokens {
  token: string;
  privatetoken?: string;
}

/** A file of the site, as answers list it. */
export interface SiteFile {
  filename: string;
  /** The folder, beginning and ending with "/". */
  filepath: string;
  filesize: number;
  fileurl: string;
  mimetype: string;
  timemodified: number;
  timecreated?: number;
}

export interface SiteUploadedFile {
  itemid: number;
  filename: string;
  filesize: number;
}

/** What a function may say beside its answer: the call went through, but something in it didn't. */
export interface SiteWarning {
  item?: string;
  itemid?: number;
  warningcode: string;
  message: string;
}

import { CoreError, CoreSiteError, CoreWSError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import {
  SITE_CLOSED,
  SITE_CONDITIONS,
  type SiteRefusal,
  type SiteWarning,
} from './protocol.contract';

/*
 * A call to a site fails in one of three ways:
 * - refused: `CoreWSError`. The same call would be refused again.
 * - a condition, such as an ended session: `CoreSiteError`. The same call goes through once the person has dealt with it.
 * - not reached: `CoreError`. It may work later.
 * Only a refusal is about what was sent, so only a refusal may cost somebody a text: all others are kept and sent later.
 */

export type SiteCondition = (typeof SITE_CONDITIONS)[number];

/** A site that is closed for maintenance, or has too much to do. It counts as not reached: what waits for it is kept. */
export class SiteClosedError extends CoreError {
  /** The site may say more, such as when it is back. */
  constructor(message?: string) {
    super(message || Translate.instant('core.siteclosed'));
  }
}

/** The error for a site's refusal: a condition or a plain refusal; or for a site that refuses everything just now. */
export function refusalError(refusal: SiteRefusal): CoreError {
  if (refusal.errorcode === SITE_CLOSED) {
    return new SiteClosedError(refusal.message);
  }

  return isCondition(refusal.errorcode) ? new CoreSiteError(refusal) : new CoreWSError(refusal);
}

const connectionFailures = new WeakSet<object>();

/** The error for a site that gave no answer, or one that no site would give. */
export function notReachedError(): CoreError {
  const error = new CoreError(Translate.instant('core.networkerrormsg'));
  connectionFailures.add(error);

  return error;
}

/** Whether it was the connection, and not a fault of this device either. */
export const isConnectionFailure = (error: unknown): boolean =>
  error instanceof SiteClosedError || (error instanceof CoreError && connectionFailures.has(error));

/** Whether a call failed without an answer of the site. */
export function isNotReached(error: unknown): boolean {
  return !(error instanceof CoreWSError || error instanceof CoreSiteError);
}

/** The condition that a call failed for, if it was one. */
export function conditionOf(error: unknown): SiteCondition | undefined {
  const code = error instanceof CoreSiteError ? error.errorcode : undefined;

  return isCondition(code) ? code : undefined;
}

/** For answers that tell in `status` whether a thing was done: fails with the site's reason when it wasn't. */
export function requireDone(answer: { status: boolean; warnings?: SiteWarning[] }): void {
  if (!answer.status) {
    const message = Translate.instant('core.errornotdone');
    throw new CoreWSError(answer.warnings?.[0] ?? { message });
  }
}

/** For deletions: fails unless the thing is gone, be it that somebody else was quicker. */
export async function requireGone(deleting: Promise<{ status: boolean }>): Promise<void> {
  try {
    requireDone(await deleting);
  } catch (error) {
    if ((error as { errorcode?: string }).errorcode !== 'invalidrecord') {
      throw error;
    }
  }
}

/** The error for a failed login or site check, with the details that help those who look into it. */
export function siteError(error: unknown, siteUrl?: string): CoreError {
  if (isNotReached(error)) {
    return error as CoreError;
  }
  const { message, errorcode, debug } = error as CoreWSError | CoreSiteError;

  return new CoreSiteError({
    message,
    errorcode,
    siteUrl,
    debug: { code: errorcode, details: message, ...debug },
  });
}

function isCondition(code: string | undefined): code is SiteCondition {
  return SITE_CONDITIONS.some((condition) => condition === code);
}

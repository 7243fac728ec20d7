import { CoreError, type CoreWSError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import type { SiteTokens } from '@/services/sites/protocol.contract';
import { type CoreCustomURLRequest, CoreCustomURLSchemesHandleError } from './custom-url-request';

/** What a site answers for a key that works once. `reasons` has the texts for what sites say of such keys. */
export async function readTokens(
  answer: Promise<SiteTokens>,
  siteUrl: string,
  reasons: Partial<Record<string, string>>,
): Promise<CoreCustomURLRequest & { token: string }> {
  const request = { siteUrl, isAuthenticationURL: true };
  try {
    const { token, privatetoken: privateToken } = await answer;
    return { ...request, token, privateToken };
  } catch (error) {
    const reason = reasons[(error as CoreWSError).errorcode ?? ''];
    throw new CoreCustomURLSchemesHandleError(
      reason ? new CoreError(Translate.instant(reason)) : error,
      request,
    );
  }
}

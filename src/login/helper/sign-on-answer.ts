import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import type { CoreRedirectData } from '@/services/sites/redirect';
import { CoreWS } from '@/services/sites/ws';
import { CoreText } from '@/services/text/text';
import { hashAsciiStr } from '@/services/util/hash';
import { readTokens } from '../custom-urls/login-keys';
import { SIGN_ON_KEY } from '../custom-urls/login-keys.contract';
import type { LaunchRecord } from './browser-sign-on';

const REASONS = {
  expiredkey: 'core.login.signonexpired',
  invalidkey: 'core.login.signonexpired',
};

/** What a site answered to a sign-on in the browser, and where the person wanted to go. */
export interface CoreLoginSSOAnswer extends CoreRedirectData {
  siteUrl: string;
  token: string;
  privateToken?: string;
  ssoUrlParams: Record<string, unknown>;
  /** The account that it is meant for, when somebody signs in again. */
  siteId?: string;
}

/** Checks that the answer belongs to the sign-on that this app has launched last. It can be used once. */
export async function checkSignOnAnswer(answer: string): Promise<CoreLoginSSOAnswer> {
  const stored = await CoreConfig.get(CoreConstants.LOGIN_LAUNCH_DATA);
  await CoreConfig.delete(CoreConstants.LOGIN_LAUNCH_DATA);
  const record = CoreText.parseJSON<LaunchRecord>(stored);
  if (!record) {
    throw new CoreError('No launch data stored.');
  }

  const { passport, ...launched } = record;
  const [signature, token, privateToken] = answer.split(':::');
  // Sites behind a proxy may know themselves by the other protocol.
  const siteUrl = [record.siteUrl, withOtherProtocol(record.siteUrl)].find(
    (url) => hashAsciiStr(url + passport) === signature,
  );
  if (!siteUrl) {
    throw new CoreError(Translate.instant('core.unexpectederror'));
  }

  return {
    ...launched,
    ...(token?.startsWith(SIGN_ON_KEY)
      ? await getTokens(siteUrl, token, passport)
      : { siteUrl, token, privateToken }),
  };
}

async function getTokens(siteUrl: string, loginkey: string, passport: number) {
  const key = { loginkey, passport: String(passport) };
  const answer = CoreWS.callAjax('tool_mobile_get_tokens_for_launch', key, {
    siteUrl,
    noLogin: true,
  });
  const { token, privateToken } = await readTokens(answer, siteUrl, REASONS);

  return { siteUrl, token, privateToken };
}

function withOtherProtocol(url: string): string {
  return url.includes('https://')
    ? url.replace('https://', 'http://')
    : url.replace('http://', 'https://');
}

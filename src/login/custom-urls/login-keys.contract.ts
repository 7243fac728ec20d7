import type { SiteFunction, SiteTokens } from '@/services/sites/protocol.contract';

/**
 * Begins the key that a site sends in the token's place when it answers a sign-on in the browser, whose history keeps all
 * addresses. No token has a colon in it.
 */
export const SIGN_ON_KEY = 'once:';

declare global {
  interface SiteFunctions {
    /** Signs in with the key of a code that the site has shown. It works once, and needs no login. */
    tool_mobile_get_tokens_for_qr_login: SiteFunction<
      { qrloginkey: string; userid: number },
      SiteTokens
    >;
    /** Signs in with the key of such an answer, whole. It works once, only for the launch with this passport, and needs no login. */
    tool_mobile_get_tokens_for_launch: SiteFunction<
      { loginkey: string; passport: string },
      SiteTokens
    >;
  }
}

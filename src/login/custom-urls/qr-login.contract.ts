import type { SiteFunction, SiteTokens } from '@/services/sites/protocol.contract';

declare global {
  interface SiteFunctions {
    /** Signs in with the key of a code that the site has shown. It works once, and needs no login. */
    tool_mobile_get_tokens_for_qr_login: SiteFunction<
      { qrloginkey: string; userid: number },
      SiteTokens
    >;
  }
}

import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreError } from '@/services/errors/errors';
import type { CoreRedirectData } from '@/services/sites/redirect';

/** What an address of the app's own schemes asks for. */
export interface CoreCustomURLRequest extends CoreRedirectData {
  siteUrl: string;
  username?: string;
  token?: string;
  privateToken?: string;
  /** A page of the site: its address, or its path. */
  redirect?: string;
  /** Whether the address brings what signs somebody in. */
  isAuthenticationURL?: boolean;
  /** Whether it is the answer to a sign-on in the browser that this app has begun. */
  isSSOToken?: boolean;
  ssoUrlParams?: Record<string, unknown>;
}

/** An address couldn't be opened. */
export class CoreCustomURLSchemesHandleError extends CoreError {
  constructor(
    readonly error?: unknown,
    /** What the address asked for, as far as it was read. */
    readonly data?: CoreCustomURLRequest,
  ) {
    super(CoreErrorHelper.getErrorMessageFromError(error));
  }
}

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
  /** The account that the sign-on was begun for, when somebody signs in again. */
  siteId?: string;
}

/** Where an address has come from. What people are asked before it opens an account depends on it. */
export interface CustomUrlOrigin {
  /**
   * Any web page can send a "link". A "person" has scanned the address, or agreed to it. An "answer" belongs to a sign-on
   * that this app has begun.
   */
  from: 'link' | 'person' | 'answer';
  /** The account that it is meant for, if only one is. */
  siteId?: string;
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

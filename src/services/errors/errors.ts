/** The base of every failure in this app. `message` may hold simple markup, such as line breaks. */
export class CoreError extends Error {
  constructor(message = '') {
    super(message);
    this.name = new.target.name;
  }
}

/** The user gave up: a question declined, a choice closed. Never shown. */
export class CoreCanceledError extends CoreError {}

/** A failure that needs no words. Never shown. */
export class CoreSilentError extends CoreError {}

/** What a site says when it refuses a call; the items of an answer's `warnings` have this form too. */
export interface CoreWSErrorData {
  message?: string;
  errorcode?: string;
  warningcode?: string;
  available?: number;
  debug?: CoreErrorDebug;
}

/** Details for people who help: a code, and a text that may hold markup. */
export interface CoreErrorDebug {
  code?: string;
  details: string;
}

/** The site refused the call, so sending the same again won't help. */
export class CoreWSError extends CoreError {
  readonly errorcode?: string;
  /** For functions that need no login: 1 when the site offers the function. */
  readonly available?: number;
  readonly debug?: CoreErrorDebug;

  constructor(data: CoreWSErrorData) {
    super(data.message);
    this.errorcode = data.errorcode ?? data.warningcode;
    this.available = data.available;
    this.debug = data.debug;
  }
}

/** How people can reach those who run a site. */
export interface CoreSupportConfig {
  canContactSupport(): boolean;
  getContact(): { supportemail?: string; supportpage?: string };
}

export interface CoreSiteErrorOptions {
  message: string;
  errorcode?: string;
  debug?: CoreErrorDebug;
  supportConfig?: CoreSupportConfig;
  /** Where the site was found. */
  siteUrl?: string;
}

/** A site can't be used, or a login failed. */
export class CoreSiteError extends CoreError {
  readonly errorcode?: string;
  readonly debug?: CoreErrorDebug;
  readonly supportConfig?: CoreSupportConfig;
  readonly siteUrl?: string;

  constructor(options: CoreSiteErrorOptions) {
    super(options.message);
    this.errorcode = options.errorcode;
    this.debug = options.debug;
    this.supportConfig = options.supportConfig;
    this.siteUrl = options.siteUrl;
  }
}

/** A failed login whose dialog has a title of its own. */
export class CoreLoginError extends CoreSiteError {
  readonly title?: string;

  constructor(options: CoreSiteErrorOptions & { title?: string }) {
    super(options);
    this.title = options.title;
  }
}

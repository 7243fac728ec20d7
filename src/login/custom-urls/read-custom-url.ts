import { CoreUrl } from '@/services/text/url';
import { type CustomUrlForm, withoutPrefix } from './custom-url';

/** The parts of an address that stands behind one of the app's schemes. */
export interface CustomUrlParts {
  /** The address without the user name. */
  url: string;
  username?: string;
  /** The address without parameters. */
  siteUrl: string;
  params: Record<string, string>;
}

/** Splits the address before anything in it is decoded: a value can't become a parameter of its own. */
export function readCustomUrl(customUrl: string, form: CustomUrlForm = ''): CustomUrlParts {
  const [given] = withoutPrefix(customUrl, form).trim().split(/\/?#/, 1);
  // Some senders encode the site's address as a whole.
  const decoded = /^[^/?]*%3A%2F%2F/i.test(given) ? CoreUrl.decodeURIComponent(given) : given;
  // Browsers take "https:" for a host with an empty port, and leave the colon out, also behind a user name.
  const text = decoded.replace(/^([^/?]*@)?(https?)\/\//i, '$1$2://');
  const username = CoreUrl.getUsernameFromUrl(text);
  const url = username ? text.replace(`${username}@`, '') : text;

  return {
    url,
    username: username && CoreUrl.decodeURIComponent(username),
    siteUrl: CoreUrl.removeUrlParts(url, ['query', 'fragment']).replace(/\/+$/, ''),
    params: CoreUrl.extractUrlParams(url),
  };
}

/** The answer of a site to a sign-on in the browser, or nothing when the text is damaged. */
export function readAnswer(customUrl: string): string | undefined {
  const [text] = withoutPrefix(customUrl, 'token=').split('#', 1);
  try {
    return atob(CoreUrl.decodeURIComponent(text).replace(/\/$/, ''));
  } catch {
    return undefined;
  }
}

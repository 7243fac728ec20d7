import { parseUrl } from './parse-url';

/** Folders and pages that every site has, so that an address copied from a page still leads to its site. */
const SITE_PAGES =
  /\/(admin|badges|blocks|blog|calendar|course|enrol|grade|login|message|mod|my|notes|pluginfile|report|reportbuilder|search|tag|theme|tokenpluginfile|user|webservice)(\/.*)?$|\/[^/]+\.php(\/.*)?$/;

/** A host with a dot (or "localhost", or numbers), maybe with protocol, port and path. */
const SITE_ADDRESS =
  /^(https?:\/\/)?(localhost|\[[\da-f:.]+\]|([^\s/?#@.:]+\.)+[^\s/?#@.:]+)(:\d+)?([/?#]\S*)?$/i;

/** Whether a typed text can be the address of a site. */
export function isSiteAddress(text: string): boolean {
  const address = withoutExtras(text);

  return SITE_ADDRESS.test(address) && !!parseUrl(withProtocol(address));
}

/** The address without what is never part of a site's: name and password, query, fragment, slashes at the end. */
export function withoutExtras(text: string): string {
  return text
    .trim()
    .replace(/^(https?:\/\/)[^/?#\s]*@/i, '$1')
    .replace(/[?#].*$/s, '')
    .replace(/(?<!\/)\/+$/, '');
}

/** The site that a typed address probably belongs to; nothing when the text is no address. */
export function guessSiteAddress(text: string): string | undefined {
  const address = parseUrl(withProtocol(withoutExtras(text)));
  const sitePath = address?.pathname.replace(SITE_PAGES, '');

  return address && address.origin + (isPageOfSite(text) ? sitePath : '');
}

/** Whether an address leads to a page that every site has. Then the guessed site is the one that was meant. */
export function isPageOfSite(text: string): boolean {
  return SITE_PAGES.test(parseUrl(withProtocol(withoutExtras(text)))?.pathname ?? '');
}

/** The address with "https://" where no protocol was typed. */
export function withProtocol(url: string): string {
  return /^[a-z][a-z\d+.-]*:\/\//i.test(url) ? url : `https://${url}`;
}

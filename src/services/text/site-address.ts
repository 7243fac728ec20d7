import { parseUrl } from './parse-url';

/** Folders and pages that every site has, so that an address copied from a page still leads to its site. */
const SITE_PAGES =
  /\/(admin|badges|blocks|blog|calendar|course|enrol|grade|login|message|mod|my|notes|pluginfile|report|reportbuilder|search|tag|theme|tokenpluginfile|user|webservice)(\/.*)?$|\/[^/]+\.php(\/.*)?$/;

/** A host with a dot (or "localhost", or numbers), maybe with protocol, port and path. */
const SITE_ADDRESS =
  /^(https?:\/\/)?(localhost|\[[\da-f:.]+\]|([^\s/?#@.:]+\.)+[^\s/?#@.:]+)(:\d+)?([/?#]\S*)?$/i;

/** Whether a typed text can be the address of a site. */
export function isSiteAddress(text: string): boolean {
  return SITE_ADDRESS.test(text) && !!parseUrl(withProtocol(text));
}

/** The site that a typed address probably belongs to; nothing when the text is no address. */
export function guessSiteAddress(text: string): string | undefined {
  const address = parseUrl(withProtocol(text.trim()));
  const path = address?.pathname.replace(/\/+$/, '') ?? '';
  const sitePath = path.replace(SITE_PAGES, '');

  return address && `${address.protocol}//${address.host}${sitePath === path ? '' : sitePath}`;
}

/** The address with "https://" where no protocol was typed. */
export function withProtocol(url: string): string {
  return /^[a-z][a-z\d+.-]*:\/\//i.test(url) ? url : `https://${url}`;
}

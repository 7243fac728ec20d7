import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { parseUrl } from './parse-url';
import { guessSiteAddress, isSiteAddress, withProtocol } from './site-address';
import { vimeoPlayer, youtubePlayer } from './video-links';

export type CoreUrlPart = 'protocol' | 'www' | 'query' | 'fragment';

/** Where an address comes to use: shown in a frame, opened as a link, or loaded as a picture, sound or video. */
export type CoreUrlUse = 'frame' | 'link' | 'media';

const PROTOCOL = /^([a-z][a-z\d+.-]*):\/\//i;

/** Many servers take "..%2f" for "../", and some "..;/", which browsers leave as they are. */
const LEADS_OUT = /(\/|%2f|%5c)(\.|%2e){2}(;|%3b|\/|%2f|%5c|$)/i;

const ALLOWED_PROTOCOLS: Record<CoreUrlUse, string[]> = {
  frame: ['http:', 'https:'],
  link: ['http:', 'https:', 'mailto:', 'tel:', 'geo:'],
  media: ['http:', 'https:', 'blob:'],
};

/** Questions about addresses, and small changes to them. */
@Injectable({ providedIn: 'root' })
export class CoreUrlProvider {
  /** Whether an address from outside may be used. Asked before anything is opened or shown; refuses scripts. */
  isAllowed(url: string, use: CoreUrlUse): boolean {
    const protocol = parseUrl(url, document.baseURI)?.protocol ?? '';

    return (
      ALLOWED_PROTOCOLS[use].includes(protocol) ||
      (use === 'link' && this.getAppSchemes().includes(protocol.slice(0, -1))) ||
      (use === 'media' && /^data:(image|audio|video)\//i.test(url.trim()))
    );
  }

  /** The schemes of addresses that open this app: its own, and two that sites use for all brandings. */
  getAppSchemes(): string[] {
    return [CoreConstants.CONFIG.customurlscheme, 'ruruzariruvo', 'vezirovad'];
  }

  /** Whether the address lies inside the site: on its host, and in its path or below. */
  isInSite(url: string, siteUrl: string): boolean {
    const [address, site] = [parseUrl(url), parseUrl(siteUrl)];

    return (
      !!site?.host &&
      address?.host === site.host &&
      !LEADS_OUT.test(address.pathname) &&
      `${address.pathname}/`.startsWith(`${site.pathname.replace(/\/+$/, '')}/`)
    );
  }

  /** Whether both addresses have the same domain and path. */
  sameDomainAndPath(a: string, b: string): boolean {
    const [first, second] = [a, b].map((url) => {
      const address = parseUrl(withProtocol(url.trim()));
      return address && address.host + address.pathname.replace(/(?<!\/)\/+$/, '');
    });

    return first !== undefined && first === second;
  }

  // Parts of an address.

  /** The parameters of an address, and its fragment as `urlHash`. */
  extractUrlParams(url = ''): Record<string, string> {
    const [, query = '', fragment] = /^[^?#]*(?:\?([^#]*))?(?:#(.*))?$/s.exec(url) ?? [];

    return {
      ...Object.fromEntries(new URLSearchParams(query)),
      ...(fragment && { urlHash: fragment }),
    };
  }

  /** The address with the parameters added. Those without a value are left out; records travel as JSON. */
  addParamsToUrl(url: string, params: Record<string, unknown> = {}): string {
    const added = Object.entries(params)
      .filter(([, value]) => value !== undefined && value !== null)
      .map(([name, value]) => {
        const text = typeof value === 'object' ? JSON.stringify(value) : String(value);
        return `${encodeURIComponent(name)}=${encodeURIComponent(text)}`;
      })
      .join('&');
    if (!added) {
      return url;
    }
    const [, address, fragment] = /^([^#]*)(.*)$/s.exec(url)!;
    const separator = /[?&]$/.test(address) ? '' : address.includes('?') ? '&' : '?';

    return address + separator + added + fragment;
  }

  /** The address without some of its parts. */
  removeUrlParts(url: string, parts: CoreUrlPart | CoreUrlPart[]): string {
    const patterns: Record<CoreUrlPart, [RegExp, string]> = {
      protocol: [PROTOCOL, ''],
      www: [/^([a-z][a-z\d+.-]*:\/\/)?www\./i, '$1'],
      query: [/^([^?#]*)\?[^#]*/, '$1'],
      fragment: [/#.*$/s, ''],
    };

    return [parts].flat().reduce((result, part) => result.replace(...patterns[part]), url);
  }

  /** The protocol or scheme without "://", or nothing. */
  getUrlProtocol(url: string): string | undefined {
    return PROTOCOL.exec(url)?.[1].toLowerCase();
  }

  /** The user name before the "@" of the host, or nothing. It may be an e-mail address. */
  getUsernameFromUrl(url: string): string | undefined {
    return /^([^/?#]+)@/.exec(this.removeUrlParts(url, 'protocol'))?.[1];
  }

  /** The name of the file that the address ends with. */
  getLastFileWithoutParams(url: string): string {
    return this.removeUrlParts(url, ['query', 'fragment']).split('/').pop()!;
  }

  /** The decoded text, or the text itself when it isn't encoded well. */
  decodeURIComponent(text: string): string {
    return decodeOr(text, decodeURIComponent);
  }

  /** The same for whole addresses: what separates their parts stays encoded. */
  decodeURI(text: string): string {
    return decodeOr(text, decodeURI);
  }

  // Kinds of addresses.

  /** Whether the address stands for itself, wherever it is found. */
  isAbsoluteURL(url: string): boolean {
    return /^(([a-z][a-z\d+.-]*:)?\/\/|(blob|data|geo|mailto|tel):)/i.test(url);
  }

  isHttpURL(url: string): boolean {
    return /^https?:\/\//i.test(url);
  }

  /** Whether the address leads to a file that the app keeps on this device. */
  isLocalFileUrl(url: string): boolean {
    const files = new URL('_files/', document.baseURI).href;

    return parseUrl(url, document.baseURI)?.href.startsWith(files) ?? false;
  }

  /** Whether an address with this protocol and domain is served by the app itself. */
  isLocalFileUrlScheme(url: string, domain: string): boolean {
    const app = new URL(document.baseURI);

    return `${this.getUrlProtocol(url) ?? url}:` === app.protocol && domain === app.hostname;
  }

  /** Whether the address leads to a file of a site that wants the token. */
  isPluginFileUrl(url: string): boolean {
    return /^[^?#]*\/pluginfile\//.test(url);
  }

  /** Whether the address leads to a file of a site and holds the key that opens it. */
  isTokenPluginFileUrl(url: string): boolean {
    return /^[^?#]*\/tokenpluginfile\//.test(url);
  }

  isGravatarUrl(url: string): boolean {
    return /(^|\.)gravatar\.com$/.test(parseUrl(url)?.hostname ?? '');
  }

  /** Whether the address leads to a file that can be kept for offline use. */
  isDownloadableUrl(url: string): boolean {
    return (
      this.isPluginFileUrl(url) ||
      this.isTokenPluginFileUrl(url) ||
      this.isThemeImageUrl(url) ||
      this.isGravatarUrl(url)
    );
  }

  // Pictures of a site's theme: <site>/theme/image.php/<theme>/<component>/<revision>/<image>

  /** Whether the address leads to a picture of the theme of a site, or of this site. */
  isThemeImageUrl(url: string, siteUrl?: string): boolean {
    return /^[^?#]*\/theme\/image\.php/.test(url) && (!siteUrl || this.isInSite(url, siteUrl));
  }

  /** A part ("theme", "component", "rev", "image") or a parameter of a theme picture's address; an empty text when absent. */
  getThemeImageUrlParam(url: string, param: string, siteUrl?: string): string {
    if (!this.isThemeImageUrl(url, siteUrl)) {
      return '';
    }
    const path = this.removeUrlParts(url, ['query', 'fragment']).split('/theme/image.php/')[1];
    const [theme, component, rev, ...image] = (path ?? '').split('/');
    const parts: Record<string, string> = { theme, component, rev, image: image.join('/') };

    return this.extractUrlParams(url)[param] || this.decodeURIComponent(parts[param] ?? '');
  }

  // Files of a site. Its token never stands in an address: elements that can't send headers use the file key.

  /** Whether a file can be opened with the person's file key, which goes to the own site only, over its own protocol. */
  canUseTokenPluginFile(url: string, siteUrl: string, accessKey?: string): boolean {
    return (
      !!accessKey &&
      !CoreConstants.CONFIG.disableTokenFile &&
      this.isInSite(url, `${siteUrl.replace(/\/+$/, '')}/pluginfile`) &&
      this.getUrlProtocol(url) === this.getUrlProtocol(siteUrl)
    );
  }

  /** The address with the file key, where it may have one; any other address as it is. */
  fixPluginfileURL(url: string, _token: string, siteUrl: string, accessKey?: string): string {
    if (!this.canUseTokenPluginFile(url, siteUrl, accessKey)) {
      return url;
    }
    // In the path as browsers read it: anywhere else, a page in a frame would find the key in its own address.
    const address = new URL(url);
    address.pathname = address.pathname.replace(
      '/pluginfile/',
      `/tokenpluginfile/${encodeURIComponent(accessKey!)}/`,
    );

    return address.href;
  }

  /** The address of a site's file without key or token, fit to be stored or compared. */
  unfixPluginfileURL(url: string, siteUrl: string): string {
    return this.isInSite(url, siteUrl)
      ? url
          .replace(/\/tokenpluginfile\/[^/?#]+\//, '/pluginfile/')
          .replace(/([?&])token=[^&#]*&?/, '$1')
          .replace(/[?&](?=#|$)/, '')
      : url;
  }

  // Videos.

  /** The player to embed for a YouTube address, or nothing. */
  getYoutubeEmbedUrl(url: string): string | undefined {
    return youtubePlayer(url);
  }

  isVimeoVideoUrl(url: string): boolean {
    return !!vimeoPlayer(url);
  }

  /** The player to embed for a Vimeo address, or nothing. It is the same for every site. */
  getVimeoPlayerUrl(url: string, _site?: unknown): string | undefined {
    return vimeoPlayer(url);
  }

  // Addresses that people type and read.

  /** Whether a typed text can be the address of a site. */
  isValidTavrekUrl(text: string): boolean {
    return isSiteAddress(text.trim());
  }

  /** The site that a typed address probably belongs to; nothing when the text is no address. */
  guessTavrekDomain(text: string): string | undefined {
    return guessSiteAddress(text);
  }

  /** A typed address with a protocol and without blanks and slashes at its end. */
  formatURL(url: string): string {
    return withProtocol(url.trim()).replace(/\/+$/, '');
  }

  /** The address with "www." if it had none, else without it. */
  addOrRemoveWWW(url: string): string {
    const withoutWww = this.removeUrlParts(url, 'www');

    return withoutWww === url ? url.replace(/^([a-z][a-z\d+.-]*:\/\/)?/i, '$1www.') : withoutWww;
  }

  /** The markup of a link; only its text when the address may not be opened. */
  buildLink(url: string, text: string): string {
    const link = document.createElement('a');
    link.href = url;
    link.textContent = text;

    return this.isAllowed(url, 'link') ? link.outerHTML : link.innerHTML;
  }

  /** An address that shows a place on a map. */
  buildAddressURL(address: string): string {
    return `https://www.google.com/maps/search/?api=1&query=${encodeURIComponent(address)}`;
  }

  /** The documentation's address of a page. */
  async getDocsUrl(_release?: string, page = 'Mobile_app'): Promise<string> {
    return `${CoreConstants.CONFIG.documentationUrl ?? ''}en/${page}`;
  }
}

export const CoreUrl = makeSingleton(CoreUrlProvider);

function decodeOr(text: string, decode: (text: string) => string): string {
  try {
    return decode(text);
  } catch {
    return text;
  }
}

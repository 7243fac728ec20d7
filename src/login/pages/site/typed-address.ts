import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';

/** Shorter texts are neither searched for nor taken for an address. */
export const MIN_TEXT_LENGTH = 3;

/** The address that somebody meant: keyboards put blanks after dots, and pasted links bring signs of their text along. */
export function tidyAddress(text: string): string {
  return text
    .trim()
    .replace(/^[<("'“]+|[>)"'”,;.]+$/g, '')
    .replace(/\s*([.:/])\s*/g, '$1')
    .replace(/^(https?)(:\/*|\/\/+)/i, '$1://');
}

/** Whether a typed text can be connected to: the address of a site, or the name of a demo site. */
export function isConnectable(text: string): boolean {
  const address = tidyAddress(text);

  return (
    (address.length >= MIN_TEXT_LENGTH && CoreUrl.isValidTavrekUrl(address)) ||
    !!CoreSites.getDemoSiteData(address)
  );
}

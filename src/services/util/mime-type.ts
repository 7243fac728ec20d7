import { CoreError } from '@/services/errors/errors';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';

const LONGEST_WAIT = 10_000;

/** Asks the server of a file for its type, without loading the file. */
export async function fetchMimeType(url: string): Promise<string> {
  if (!CoreUrl.isAllowed(url, 'frame')) {
    throw new CoreError('Files have web addresses');
  }
  const site = CoreSites.getCurrentSite();
  const address = site?.containsUrl(url) ? await site.checkAndFixPluginfileURL(url) : url;
  const response = await fetch(address, {
    method: 'HEAD',
    signal: AbortSignal.timeout(LONGEST_WAIT),
  });
  const type = response.ok && response.headers.get('content-type')?.split(';')[0].trim();
  if (!type) {
    throw new CoreError('The server did not tell the type of the file');
  }

  return type;
}

import { CoreError } from '@/services/errors/errors';
import type { CoreSite } from '@/services/sites/site';
import { CoreUrl } from '@/services/text/url';

const LONGEST_WAIT = 10_000;

/** What the server of a file tells about it, without loading the file. The site opens those of its own. */
export async function fetchFileHeaders(url: string, site?: CoreSite): Promise<Headers> {
  if (!CoreUrl.isAllowed(url, 'frame')) {
    throw new CoreError('Files have web addresses');
  }
  const address = site?.containsUrl(url) ? await site.checkAndFixPluginfileURL(url) : url;
  const response = await fetch(address, {
    method: 'HEAD',
    signal: AbortSignal.timeout(LONGEST_WAIT),
  });

  if (!response.ok) {
    throw new CoreError(`The server answered ${response.status} for the file`);
  }
  return response.headers;
}

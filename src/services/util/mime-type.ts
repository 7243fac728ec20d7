import { CoreError } from '@/services/errors/errors';
import { CoreSites } from '@/services/sites/sites';
import { fetchFileHeaders } from './file-headers';

/** Asks the server of a file for its type. */
export async function fetchMimeType(url: string): Promise<string> {
  const headers = await fetchFileHeaders(url, CoreSites.getCurrentSite());
  const type = headers.get('content-type')?.split(';')[0].trim();
  if (!type) {
    throw new CoreError('The server did not tell the type of the file');
  }

  return type;
}

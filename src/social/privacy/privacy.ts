import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { requireDone } from '@/services/sites/failures';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import type { CoreDataPrivacyAccessInfo, CoreDataPrivacyRequestRecord } from './privacy.contract';

const READ = 'core_dataprivacy_get_requests';
const CACHE_KEY = 'CoreDataPrivacy:requests';

/** What somebody has sent is known by its id, so that its draft doesn't come back. */
const getItemId = ({ status }: { status: boolean }, id: string) => (status ? id : undefined);

export const NEW_REQUEST: CoreOfflineWork<{ type: number; comments: string }, { status: boolean }> =
  {
    name: 'core_dataprivacy_request',
    getItemId,
    send: ({ data, write }) => write('core_dataprivacy_create_request', data),
  };
export const MESSAGE: CoreOfflineWork<{ message: string }, { status: boolean }> = {
  name: 'core_dataprivacy_message',
  getItemId,
  send: ({ data, write }) => write('core_dataprivacy_contact_dpo', data),
};

/** What a site knows about somebody, to ask for or to have deleted. */
@Injectable({ providedIn: 'root' })
export class CoreDataPrivacyProvider {
  static readonly DATAREQUEST_TYPE_EXPORT = 1;
  static readonly DATAREQUEST_TYPE_DELETE = 2;
  static readonly DATAREQUEST_TYPE_OTHERS = 3;

  /** Whether the site lets people ask in the app. */
  async isEnabled(siteId?: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).wsAvailable(READ);
  }

  async getAccessInformation(
    options?: CoreSitesCommonWSOptions,
  ): Promise<CoreDataPrivacyAccessInfo> {
    return (await this.read(options)).access;
  }

  async getDataRequests(
    options?: CoreSitesCommonWSOptions,
  ): Promise<CoreDataPrivacyRequestRecord[]> {
    return (await this.read(options)).requests;
  }

  /** Whether it can still be taken back: nobody has decided about it yet. */
  canCancelRequest({ status }: CoreDataPrivacyRequestRecord): boolean {
    return status <= 2;
  }

  async invalidateAll(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(CACHE_KEY);
  }

  async cancelDataRequest(id: number): Promise<void> {
    const site = CoreSites.getRequiredCurrentSite();
    requireDone(await site.write('core_dataprivacy_cancel_request', { id }));
  }

  /**
   * Answers whether the site has taken it. A form that sends again, since the answer was lost, gives the same `id`, so that
   * the site gets it once.
   */
  createDataRequest(
    type: number,
    comments: string,
    id: string = crypto.randomUUID(),
  ): Promise<boolean> {
    return send(NEW_REQUEST, id, { type, comments });
  }

  /** The same for a message to the data protection officer. */
  contactDPO(message: string, id: string = crypto.randomUUID()): Promise<boolean> {
    return send(MESSAGE, id, { message });
  }

  private async read({ siteId, readingStrategy }: CoreSitesCommonWSOptions = {}) {
    const preSets = CoreSites.getReadingStrategyPreSets(readingStrategy);

    return (await CoreSites.getSite(siteId)).read(READ, {}, { cacheKey: CACHE_KEY, ...preSets });
  }
}

export const CoreDataPrivacy = makeSingleton(CoreDataPrivacyProvider);

async function send<Data>(
  work: CoreOfflineWork<Data, { status: boolean }>,
  id: string,
  data: Data,
): Promise<boolean> {
  const siteId = CoreSites.getCurrentSiteId();
  const result = await CoreOfflineSend.run(work, { siteId, id, data, canStore: false });

  return result.state === 'sent' && result.answer.status;
}

import { CoreSites } from '@/services/sites/sites';

const nameOf = (exchange: string) => `AddonMessages:draft:${exchange}`;

/** What somebody had begun to write to a person or group, and hasn't sent. */
export async function readDraft(exchange: string, siteId: string): Promise<string> {
  return (await CoreSites.getSite(siteId)).getLocalSiteConfig(nameOf(exchange), '');
}

export async function saveDraft(exchange: string, text: string, siteId: string): Promise<void> {
  await (await CoreSites.getSite(siteId)).setLocalSiteConfig(nameOf(exchange), text);
}

import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import type { AddonModWikiOwner } from './wiki.contract';

/** What somebody has written on a page. */
export interface AddonModWikiWrittenPage extends AddonModWikiOwner, SiteChangeBase {
  title: string;
  /** Markup. */
  content: string;
}

/** Whether pages belong to the same group, person or all. */
export const isSameOwner = (
  a: Omit<AddonModWikiOwner, 'wikiid'>,
  b: Omit<AddonModWikiOwner, 'wikiid'>,
) => a.groupid === b.groupid && a.userid === b.userid;

/** Nobody tells "floods" from "Floods". */
export const isSameTitle = (a: string, b: string) =>
  a.trim().toLowerCase() === b.trim().toLowerCase();

/** What such an id stands for; nothing for a new page. */
export function changedPart(id: string): { pageid: number; section: string } | undefined {
  const [, pageid, section = ''] = /^(\d+)(?: (.*))?$/s.exec(id) ?? [];

  return pageid ? { pageid: Number(pageid), section } : undefined;
}

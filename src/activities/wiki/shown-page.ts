import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { siteIdOf } from '@/services/sync/item-ids';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { waitingOf, withoutNew } from '@/services/sync/with-unsent';
import { CoreText } from '@/services/text/text';
import { hashAsciiStr } from '@/services/util/hash';
import { CoreUtils } from '@/services/util/utils';
import type { CoreTagItem } from '@/social/tag/tag.contract';
import { CoreEditorDrafts } from '@/ui/rich-text-editor/drafts';
import { AddonModWiki } from './wiki-service';
import { withParts } from './sent-changes';
import { type AddonModWikiWrittenPage, changedPart, isSameOwner, PAGE } from './wiki-sync';
import type { AddonModWikiRecord, AddonModWikiSubwiki } from './wiki.contract';

/** What a screen shows of a wiki: a page, or the first one of a group, a person or all. */
export interface AddonModWikiPlace {
  pageId?: number;
  /** In place of that: a new page, by the id under which it waits or was sent. */
  unsentId?: string;
  groupId?: number;
  userId?: number;
}

export interface AddonModWikiListedPage {
  /** 0 while the site doesn't have it. */
  id: number;
  title: string;
  /** In seconds. */
  timecreated: number;
  unsent?: CoreOfflineEntry<AddonModWikiWrittenPage>;
  /** What somebody has written on a new page; there until the site tells of the page. */
  written?: AddonModWikiWrittenPage;
}

/** A sub-wiki with the pages that wait on this device, too. */
export interface AddonModWikiShownSubwiki extends AddonModWikiSubwiki {
  pages: AddonModWikiListedPage[];
}

export interface AddonModWikiShown {
  wiki: AddonModWikiRecord;
  subwiki: AddonModWikiShownSubwiki;
  /** Whether it was to show a new page that somebody has given up. */
  isGivenUp: boolean;
  /** The section in which somebody has begun a change of the page, and not saved it; empty for all of it. */
  begun?: string;
  /** Nothing while there is no page at all. */
  page?: AddonModWikiListedPage & { content: string; tags: CoreTagItem[] };
}

/** The path of a screen for a page, below that of the wiki. Each has its own, so that the way back leads over all of them. */
export const newPagePath = (place: AddonModWikiPlace): string =>
  `page/${hashAsciiStr(JSON.stringify({ ...place, timestamp: Date.now() }))}`;

/** Nobody tells "floods" from "Floods". */
export const isSameTitle = (a: string, b: string) =>
  a.trim().toLowerCase() === b.trim().toLowerCase();

/** The sub-wikis of a wiki, as the site has sent it, with the new pages that it hasn't told of. */
export async function getShownSubwikis(
  wiki: Pick<AddonModWikiRecord, 'id' | 'subwikis'>,
  siteId: string,
): Promise<AddonModWikiShownSubwiki[]> {
  const { id: wikiId, subwikis } = wiki;
  const shown = await CoreOfflineSend.getShown(PAGE, siteId, String(wikiId), wiki, () => false);
  const known = new Set(subwikis.flatMap(({ pages }) => pages.map(({ id }) => String(id))));
  const added = shown.filter(({ id, isNew }) => !known.has(id) && (isNew || !changedPart(id)));

  return subwikis.map((subwiki) => ({
    ...subwiki,
    pages: [
      ...subwiki.pages,
      ...added
        .filter(({ data }) => isSameOwner(data, subwiki))
        .map((entry) => ({
          id: siteIdOf(entry.id) ?? 0,
          title: entry.data.title,
          timecreated: Math.floor(entry.created / 1000),
          unsent: waitingOf(entry),
          written: entry.data,
        })),
    ],
  }));
}

/** Reads what a screen shows. */
export async function readShown(
  cmId: number,
  place: AddonModWikiPlace,
  options: CoreSitesCommonWSOptions & { siteId: string },
): Promise<AddonModWikiShown> {
  const { siteId, readingStrategy } = options;
  const { unsentId, groupId, userId } = place;
  const sent = unsentId && (await CoreOfflineSend.getOutcome(PAGE, siteId, unsentId));
  const pageId = sent ? Number(sent.itemId) : place.pageId;
  const wiki = await AddonModWiki.getWiki(cmId, options);
  const subwikis = await getShownSubwikis(wiki, siteId);

  const isWanted = ({ id, unsent }: AddonModWikiListedPage) =>
    pageId ? id === pageId : !!unsentId && unsent?.id === unsentId;
  let subwiki = subwikis.find(({ pages }) => pages.some(isWanted));
  if (!pageId) {
    // Also for a new page that somebody has given up.
    subwiki ??=
      subwikis.find((other) => other.groupid === groupId && other.userid === userId) ?? subwikis[0];
  }
  if (!subwiki) {
    if (readingStrategy !== CoreSitesReadingStrategy.SERVER_FIRST) {
      // What is stored may be older than the page.
      return readShown(cmId, place, {
        ...options,
        readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST,
      });
    }
    throw new CoreError(Translate.instant('addon.mod_wiki.pagegone'));
  }
  const wanted = subwiki.pages.find(isWanted);
  const page = wanted ?? subwiki.pages.at(0);

  return {
    wiki,
    subwiki,
    isGivenUp: !!unsentId && !wanted,
    begun: page?.id ? await findBegun(page.id, siteId) : undefined,
    page: page && { ...page, ...(await readContent(cmId, wiki.id, page, options)) },
  };
}

async function findBegun(pageId: number, siteId: string): Promise<string | undefined> {
  const prefix = `${PAGE.name} `;
  const drafts = await CoreEditorDrafts.find(siteId, prefix);
  const changes = drafts.map(({ id }) => changedPart(id.slice(prefix.length)));

  return changes.find((change) => change?.pageid === pageId)?.section;
}

/** The pages that belong together, each once, though the site's answer to a new one is late or lost. */
export function listPages({ pages }: AddonModWikiShownSubwiki): AddonModWikiListedPage[] {
  const unsent = pages.flatMap((page) => page.unsent ?? []);

  return withoutNew(pages, unsent, ({ id, title, timecreated }, written) => ({
    timecreated,
    isAlike: !!id && isSameTitle(title, written.title),
    isNamedIn: ({ pageid }: { pageid: number }) => pageid === id,
  }));
}

async function readContent(
  cmId: number,
  wikiId: number,
  { id, unsent, written }: AddonModWikiListedPage,
  options: CoreSitesCommonWSOptions & { siteId: string },
): Promise<{ content: string; tags: CoreTagItem[] }> {
  const { siteId, readingStrategy } = options;
  const own = written && { content: withLinks(written), tags: [] };
  if (own && (unsent || readingStrategy === CoreSitesReadingStrategy.CACHE_FIRST)) {
    return own;
  }
  try {
    const page = await AddonModWiki.getPageContents(id, { cmId, ...options });
    const isOfPage = (entry: { id: string }) => changedPart(entry.id)?.pageid === id;
    const shown = await CoreOfflineSend.getShown(PAGE, siteId, String(wikiId), page, isOfPage);
    const parts = shown.filter(isOfPage).map((entry) => ({
      section: changedPart(entry.id)!.section,
      content: withLinks(entry.data),
    }));

    return { content: withParts(page.cachedcontent, parts), tags: page.tags };
  } catch (error) {
    if (own && !CoreUtils.isWebServiceError(error)) {
      return own;
    }
    throw error;
  }
}

/** The site will make links of `[[Another page]]`. Until then, they lead to the same pages. */
const withLinks = ({ content, wikiid, groupid, userid }: AddonModWikiWrittenPage) =>
  content.replace(/\[\[([^\]]+)\]\]/g, (_, name: string) => {
    const owner = `wid=${wikiid}&amp;group=${groupid}&amp;uid=${userid}`;
    const title = encodeURIComponent(CoreText.cleanTags(name, { singleLine: true }));

    return `<a href="mod/wiki/create.php?${owner}&amp;title=${title}">${name}</a>`;
  });

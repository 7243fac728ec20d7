import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { getUnsentItems } from '@/services/sync/unsent-items';
import { withoutNew } from '@/services/sync/with-unsent';
import { hashAsciiStr } from '@/services/util/hash';
import type { CoreTagItem } from '@/social/tag/tag.contract';
import { CoreEditorDrafts } from '@/ui/rich-text-editor/drafts';
import { AddonModWiki } from './wiki-service';
import { withLinks } from './wiki-answers';
import { PAGE } from './wiki-sync';
import type { AddonModWikiRecord, AddonModWikiSubwiki } from './wiki.contract';
import {
  type AddonModWikiWrittenPage,
  changedPart,
  isSameOwner,
  isSameTitle,
} from './written-page';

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

/** The sub-wikis of a wiki with the new pages that wait. */
export async function getShownSubwikis(
  wiki: Pick<AddonModWikiRecord, 'id' | 'subwikis'>,
  siteId: string,
): Promise<AddonModWikiShownSubwiki[]> {
  const { id: wikiId, subwikis } = wiki;
  const waiting = await getUnsentItems(PAGE, siteId, String(wikiId));
  const isNew = ({ id }: CoreOfflineEntry) => !changedPart(id);
  const added = waiting.written.filter(isNew);
  const givenUp = waiting.givenUp.filter(isNew);

  return subwikis.map((subwiki) => ({
    ...subwiki,
    pages: [
      ...withoutNew(subwiki.pages, { written: [], givenUp }, compare),
      ...added
        .filter(({ data }) => isSameOwner(data, subwiki))
        .map((unsent) => ({
          id: 0,
          title: unsent.data.title,
          timecreated: Math.floor(unsent.created / 1000),
          unsent,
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
    page: page && { ...page, ...(await readContent(cmId, page, subwiki.pages, options)) },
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
  const written = pages.flatMap((page) => page.unsent ?? []);

  return withoutNew(pages, { written, givenUp: [] }, compare);
}

const compare = (
  { id, title, timecreated }: AddonModWikiListedPage,
  written: AddonModWikiWrittenPage,
) => ({
  timecreated,
  isAlike: !!id && isSameTitle(title, written.title),
  isNamedIn: ({ pageid }: { pageid: number }) => pageid === id,
});

async function readContent(
  cmId: number,
  { id, unsent }: AddonModWikiListedPage,
  pages: AddonModWikiListedPage[],
  options: CoreSitesCommonWSOptions & { siteId: string },
): Promise<{ content: string; tags: CoreTagItem[] }> {
  if (unsent) {
    return { content: withLinks(unsent.data, pages), tags: [] };
  }
  const { cachedcontent: content, tags } = await AddonModWiki.getPageContents(id, {
    cmId,
    ...options,
  });

  return { content, tags };
}

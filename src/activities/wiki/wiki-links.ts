import type { CoreFollowedLink } from '@/services/delegates/link';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreText } from '@/services/text/text';
import { type AddonModWikiPlace, getShownSubwikis, newPagePath } from './shown-page';
import { ADDON_MOD_WIKI_PAGE_NAME, AddonModWiki } from './wiki-service';
import { isSameOwner, isSameTitle } from './written-page';

/** Where a wiki is in the site. */
interface WikiPlace {
  cmid: number;
  course: number;
}

/** Opens a page, or the map of all pages around it. */
export async function openPage(link: CoreFollowedLink): Promise<void> {
  const { id, url, siteId } = link;
  const pageId = id('pageid')!;
  await whileLoading(async () => {
    const wiki = await AddonModWiki.findWiki({ pageid: pageId }, siteId);
    await showPage(link, wiki, { pageId }, url.includes('/mod/wiki/map.php') ? 'map' : undefined);
  });
}

/** Opens the editor of a page or of one section. */
export async function openEditor({ id, params, siteId, show }: CoreFollowedLink): Promise<void> {
  const pageId = id('pageid')!;
  await whileLoading(async () => {
    const { course, cmid } = await AddonModWiki.findWiki({ pageid: pageId }, siteId);
    await show(editorPath(course, cmid), { pageId, section: params['section'] ?? '' });
  });
}

/** Follows a link to a page that nobody had written yet: opens the form for it or, when it is there by now, the page. */
export async function openNewPage(link: CoreFollowedLink): Promise<void> {
  const { id, params, siteId, show } = link;
  const subwikiid = id('swid');
  await whileLoading(async () => {
    const clue = subwikiid ? { subwikiid } : { wikiid: id('wid')! };
    const place = await AddonModWiki.findWiki(clue, siteId);
    const { cmid, course } = place;
    const readingStrategy = CoreSitesReadingStrategy.SERVER_FIRST;
    const wiki = await AddonModWiki.getWiki(cmid, { siteId, readingStrategy });
    const subwikis = await getShownSubwikis(wiki, siteId);
    const owner = { groupid: id('group') ?? 0, userid: id('uid') ?? 0 };
    const subwiki = subwikis.find((other) =>
      subwikiid ? other.id === subwikiid : isSameOwner(other, owner),
    );

    const pageTitle = CoreText.cleanTags(params['title'], { singleLine: true });
    const page = subwiki?.pages.find(({ title }) => isSameTitle(title, pageTitle));
    if (page) {
      await showPage(link, place, page.unsent ? { unsentId: page.unsent.id } : { pageId: page.id });
    } else if (subwiki?.canedit) {
      const { groupid: groupId, userid: userId } = subwiki;
      await show(editorPath(course, cmid), { pageTitle, groupId, userId });
    } else {
      throw new CoreError(Translate.instant('addon.mod_wiki.pagenotwritten'));
    }
  });
}

async function whileLoading(open: () => Promise<void>): Promise<void> {
  const failureText = 'addon.mod_wiki.errorloadingpage';
  await CoreDomUtils.showOperationModals('core.loading', true, open, failureText);
}

const editorPath = (course: number, cmid: number) =>
  `${ADDON_MOD_WIKI_PAGE_NAME}/${course}/${cmid}/edit`;

const showPage = (
  { show }: CoreFollowedLink,
  { course, cmid }: WikiPlace,
  place: AddonModWikiPlace,
  action?: 'map',
) =>
  show(`${ADDON_MOD_WIKI_PAGE_NAME}/${course}/${cmid}/${newPagePath(place)}`, {
    ...place,
    ...(action && { action }),
  });

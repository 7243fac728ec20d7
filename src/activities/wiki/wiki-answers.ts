import { CoreFileHelper } from '@/services/files/file-helper';
import type { SiteFile } from '@/services/sites/protocol.contract';
import type { CoreSentThing } from '@/services/sync/offline-work';
import { updateOne } from '@/services/sync/update-one';
import { CoreText } from '@/services/text/text';
import type { AddonModWikiSubwiki } from './wiki.contract';
import {
  type AddonModWikiWrittenPage,
  changedPart,
  isSameOwner,
  isSameTitle,
} from './written-page';

/*
 * What people have just written, as the site will tell of it: this brings up to date what it has answered before.
 */

/** Puts a new page into its wiki, or changes one. */
export async function putPage({
  site,
  name,
  data,
  isNew,
  time,
  answer: { pageid },
}: CoreSentThing<AddonModWikiWrittenPage, { pageid: number }>): Promise<void> {
  const { title, wikiid, groupid, userid, content } = data;
  const section = changedPart(name)?.section ?? '';
  let place = { cmid: 0, subwikiid: 0 };
  let pages: Title[] = [];
  await updateOne(site, 'mod_wiki_get_wiki', wikiid, (wiki) => ({
    ...wiki,
    subwikis: wiki.subwikis.map((subwiki) => {
      if (!isSameOwner(subwiki, data)) {
        return subwiki;
      }
      const now = isNew ? withPage(subwiki, { id: pageid, title, timecreated: time }) : subwiki;
      ({ pages } = now);
      place = { cmid: wiki.cmid, subwikiid: subwiki.id };

      return now;
    }),
  }));

  let files: SiteFile[] = [];
  await site.updateAnswers('mod_wiki_get_page_for_editing', { pageid }, (page, part) => {
    ({ files } = page);
    const text = part.section ? content : withPart(page.content ?? '', section, content);

    return part.section && part.section !== section
      ? page
      : { ...page, content: text, timemodified: time };
  });
  const readable = CoreFileHelper.replacePluginfileUrls(withLinks(data, pages), files);
  await site.updateAnswers('mod_wiki_get_page', { pageid }, (page) => ({
    ...page,
    ...(isNew && { title }),
    cachedcontent: withPart(page.cachedcontent, section, readable),
  }));
  if (isNew) {
    const owner = { component: 'mod_wiki', componentId: place.cmid };
    const { subwikiid } = place;
    await site.foretellAnswer(
      'mod_wiki_get_page_for_editing',
      { pageid, section: '' },
      { title, content, files, timemodified: time },
      owner,
    );
    await site.foretellAnswer(
      'mod_wiki_get_page',
      { pageid },
      {
        ...{ id: pageid, subwikiid, wikiid, groupid, userid, title, cachedcontent: readable },
        ...{ caneditpage: true, tags: [] },
      },
      owner,
    );
    // Others may have led to it already.
    await site.updateAnswers('mod_wiki_get_page', {}, (page) =>
      page.wikiid === wikiid && isSameOwner(page, data)
        ? { ...page, cachedcontent: withKnownLinks(page.cachedcontent, pages) }
        : page,
    );
  }
}

/** A sub-wiki with a page, which has the title that it was given last. */
const withPage = (subwiki: AddonModWikiSubwiki, page: AddonModWikiSubwiki['pages'][0]) => {
  const isThere = subwiki.pages.some(({ id }) => id === page.id);
  const pages = isThere
    ? subwiki.pages.map((one) => (one.id === page.id ? { ...one, title: page.title } : one))
    : [...subwiki.pages, page];

  return { ...subwiki, pages };
};

interface Title {
  title: string;
}

/** The site will make links of `[[Another page]]`. Until then, they lead to the same pages. */
export const withLinks = (
  { content, wikiid, groupid, userid }: AddonModWikiWrittenPage,
  pages: Title[],
) =>
  content.replace(/\[\[([^[\]]+)\]\]/g, (_, name: string) => {
    const owner = `wid=${wikiid}&amp;group=${groupid}&amp;uid=${userid}`;
    const title = CoreText.cleanTags(name, { singleLine: true });
    const address = `mod/wiki/create.php?${owner}&amp;title=${encodeURIComponent(title)}`;

    return `<a class="${isIn(pages, title) ? WRITTEN : MISSING}" href="${address}">${name}</a>`;
  });

/** The site marks links to pages that nobody has written yet. */
const MISSING = 'wiki_newentry';
const WRITTEN = 'wiki_page';

const isIn = (pages: Title[], title: string) =>
  pages.some((page) => isSameTitle(page.title, title));

/** A page whose links to pages that are there by now look like others. */
function withKnownLinks(page: string, pages: Title[]): string {
  const { body } = new DOMParser().parseFromString(page, 'text/html');
  const links = [...body.querySelectorAll(`.${MISSING}`)];
  const known = links.filter(({ textContent }) => isIn(pages, textContent ?? ''));
  known.forEach((link) => link.classList.replace(MISSING, WRITTEN));

  return known.length ? body.innerHTML : page;
}

/** A page with what was written last: one of its sections, or all without one. */
export const withPart = (page: string, section: string, content: string): string =>
  section ? withSection(page, section, content) : content;

function withSection(page: string, section: string, content: string): string {
  const { body } = new DOMParser().parseFromString(page, 'text/html');
  const headings = [...body.querySelectorAll('h1, h2, h3, h4, h5, h6')];
  const titles = headings.map(titleOf);
  const names = titles.map((title, index) => {
    const count = titles.slice(0, index).filter((other) => other === title).length;

    return count ? `${title} (${count + 1})` : title;
  });
  const index = names.indexOf(section);
  const heading = headings[index];
  if (!heading) {
    return page;
  }
  // Sections below it are a part of it.
  const next = headings.slice(index + 1).find(({ tagName }) => tagName <= heading.tagName);
  const range = body.ownerDocument.createRange();
  range.setStartBefore(heading);
  if (next) {
    range.setEndBefore(next);
  } else {
    range.setEndAfter(body.lastChild!);
  }
  range.deleteContents();
  range.insertNode(range.createContextualFragment(content));

  return body.innerHTML;
}

/** The site adds a link to the editor. */
function titleOf(heading: Element): string {
  const copy = heading.cloneNode(true) as Element;
  copy.querySelector('.wiki_edit_section')?.remove();

  return copy.textContent!.replace(/\s+/g, ' ').trim();
}

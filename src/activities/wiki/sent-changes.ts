import type { CoreSentThing } from '@/services/sync/offline-send';
import { updateOne } from '@/services/sync/update-one';
import { CoreText } from '@/services/text/text';
import { type AddonModWikiWrittenPage, changedPart, isSameOwner } from './written-page';

/** Puts a new page into its wiki, or changes one, before the site tells of it. */
export async function updatePage({
  site,
  ...sent
}: CoreSentThing<AddonModWikiWrittenPage, { pageid: number }>): Promise<void> {
  const { name, data, time, answer } = sent;
  const { pageid } = answer;
  const { section = '' } = changedPart(name) ?? {};
  const { title, wikiid, groupid, userid } = data;
  const content = withLinks(data);
  let componentId = 0;
  await updateOne(site, 'mod_wiki_get_wiki', wikiid, (wiki) => {
    componentId = wiki.cmid;
    const subwikis = wiki.subwikis.map((subwiki) => {
      const { pages } = subwiki;
      const isHere = isSameOwner(data, subwiki) && !pages.some(({ id }) => id === pageid);
      const added = { id: pageid, title, timecreated: time };
      return sent.isNew && isHere ? { ...subwiki, pages: [...pages, added] } : subwiki;
    });
    return { ...wiki, subwikis };
  });
  const owner = { component: 'mod_wiki', componentId };
  const written = { title, content: data.content, files: [], timemodified: time };
  const params = { pageid, section };
  await site.foretellAnswer('mod_wiki_get_page_for_editing', params, written, owner);
  if (sent.isNew) {
    const page = { ...{ id: pageid, subwikiid: 0, title }, caneditpage: true, tags: [] };
    const answer = { ...page, cachedcontent: content, wikiid, groupid, userid };
    await site.foretellAnswer('mod_wiki_get_page', { pageid }, answer, owner);
  }
  await site.updateAnswers('mod_wiki_get_page_for_editing', params, (page) => ({
    ...page,
    content: data.content,
  }));
  await site.updateAnswers('mod_wiki_get_page', { pageid }, (page) => ({
    ...page,
    cachedcontent: withParts(page.cachedcontent, [{ section, content }]),
  }));
}

/** The site will make links of `[[Another page]]`. Until then, they lead to the same pages. */
export const withLinks = ({ content, wikiid, groupid, userid }: AddonModWikiWrittenPage) =>
  content.replace(/\[\[([^\]]+)\]\]/g, (_, name: string) => {
    const owner = `wid=${wikiid}&amp;group=${groupid}&amp;uid=${userid}`;
    const title = encodeURIComponent(CoreText.cleanTags(name, { singleLine: true }));

    return `<a href="mod/wiki/create.php?${owner}&amp;title=${title}">${name}</a>`;
  });

/** The text of one section, or of the whole page without one. */
interface WrittenPart {
  section: string;
  content: string;
}

/** A page as the site showed it last, with what was written there since. */
export function withParts(page: string, parts: WrittenPart[]): string {
  return parts.reduce(
    (content, part) => (part.section ? withSection(content, part) : part.content),
    page,
  );
}

function withSection(page: string, { section, content }: WrittenPart): string {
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

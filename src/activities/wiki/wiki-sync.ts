import { CoreActivitySync } from '@/services/course/activity-sync';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { type AddonModWikiWrittenPage, changedPart, isSameOwner } from './written-page';
import { putPage } from './wiki-answers';
import { AddonModWiki } from './wiki-service';

/** A new page, or a change of one that the site has: `changeId` names that one. */
export const PAGE: CoreOfflineWork<
  AddonModWikiWrittenPage,
  { pageid: number; timemodified?: number }
> = {
  name: 'mod_wiki_page',
  updateAnswers: putPage,
  getTitle: ({ title }) => title,
  getText: ({ content }) => content,
  async canSave({ id, data }, cmId, options) {
    const { subwikis } = await AddonModWiki.getWiki(cmId, options);
    const part = changedPart(id);
    const subwiki = subwikis.find((other) =>
      part ? other.pages.some((page) => page.id === part.pageid) : isSameOwner(other, data),
    );

    return !!subwiki?.canedit;
  },
  getItemId: ({ pageid }, id) => (changedPart(id) ? id : pageid),
  send({ id, data, write }) {
    const { title, content, timemodified, editid, ...owner } = data;
    const part = changedPart(id);
    if (part) {
      return write('mod_wiki_edit_page', { ...part, content, timemodified, editid });
    }

    return write(
      'mod_wiki_new_page',
      { ...owner, title, content, editid },
      {
        change: ({ pageid, timemodified: created }) => ({
          function: 'mod_wiki_edit_page',
          params: { pageid, section: '', title, content, timemodified: created, editid },
        }),
      },
    );
  },
};

/** Names the change of a page or, with the text of its heading, of one section. */
export const changeId = (pageId: number, section = ''): string =>
  section ? `${pageId} ${section}` : String(pageId);

/** Sends pages, new ones also when there is a connection again. */
export const AddonModWikiSync = new CoreActivitySync(AddonModWiki, [PAGE]);

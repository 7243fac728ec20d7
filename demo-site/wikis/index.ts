import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import { onEarlierDay } from '../core/school-time.ts';
import type { Text } from '../core/text.ts';
import { requireNewest, versionTime } from '../core/versions.ts';
import { otherUpdates } from '../course-updates/index.ts';
import { meetCondition, noteView, requireParticipant } from '../courses/activities.ts';
import { addModule } from '../courses/data.ts';
import { newsOf } from '../courses/items.ts';
import { type Call, feature } from '../feature.ts';
import { pictures } from '../media/pictures.ts';
import { searchAreas } from '../search/index.ts';
import { tagItem, tagsOf } from '../tags/index.ts';
import { readable, replacePart } from './page-text.ts';
import {
  canEdit,
  currentPart,
  findPage,
  isSameOwner,
  ownersIn,
  pictureRecords,
  picturesUrl,
  requirePage,
  requireSubwiki,
  requireWiki,
  type Subwiki,
  textOf,
  type WikiData,
  type WikiPage,
} from './records.ts';
import { wikis } from './seed.ts';

const TAG_AREA = 'mod_wiki/wiki_pages';
/** How long somebody counts as writing who hasn't told it again, in seconds. */
const LOCK_TIME = 60;

const wikiFeature = feature({
  name: 'wikis',

  seed: (site): WikiData => {
    const data: WikiData = { subwikis: [], pages: [], locks: [] };
    for (const { id: wikiid, module, pages } of wikis) {
      addModule(site, structuredClone(module));
      for (const { title, text, by, days, groupid = 0, userid = 0, ...more } of pages) {
        const { id: subwikiid } = subwikiOf(data, { wikiid, groupid, userid });
        const modified = onEarlierDay(site.now, days);
        const page = addPage(data, { subwikiid, title, versions: [{ text, modified, by }] });
        if (more.openChange) {
          page.openChange = more.openChange;
          data.locks.push({
            pageid: page.id,
            section: '',
            userid: more.openChange.by,
            until: Infinity,
          });
        }
        if (more.tags) {
          tagItem(site, more.tags, {
            area: TAG_AREA,
            itemid: page.id,
            course: module.course,
            cmid: module.id,
            heading: title,
            path: addressOf(page.id),
            userid: by,
          });
        }
      }
    }

    return data;
  },

  functions: {
    mod_wiki_get_wiki: ({ cmid }, call) => {
      const wiki = requireWiki(call, { cmid });
      const { data, say } = call;

      return {
        id: wiki.id,
        cmid,
        course: wiki.module.course,
        name: say(wiki.module.name),
        hasgroups: wiki.pagesOf === 'groups',
        subwikis: ownersIn(wiki, call).map((owner) => {
          const { id = 0 } = data.subwikis.find((subwiki) => isSameOwner(subwiki, owner)) ?? {};

          return {
            ...owner,
            id,
            canedit: canEdit(wiki, owner, call),
            pages: data.pages
              .filter(({ subwikiid }) => subwikiid === id)
              .map(({ id: pageid, title, versions }) => ({
                id: pageid,
                title: say(title),
                timecreated: versions[0].modified,
              })),
          };
        }),
      };
    },

    mod_wiki_find_wiki: (clue, call) => {
      const { module } =
        'wikiid' in clue
          ? requireWiki(call, { instance: clue.wikiid })
          : ('pageid' in clue
              ? requirePage(clue.pageid, call)
              : requireSubwiki(clue.subwikiid, call)
            ).wiki;

      return { cmid: module.id, course: module.course };
    },

    mod_wiki_get_page: ({ pageid }, call) => {
      const { page, wiki, subwiki } = requirePage(pageid, call);
      const { site, say } = call;
      const { id: subwikiid, ...owner } = subwiki;

      return {
        ...owner,
        id: pageid,
        subwikiid,
        title: say(page.title),
        cachedcontent: contentOf(page, subwiki, call).replaceAll(
          '@@PLUGINFILE@@/',
          picturesUrl(site, wiki, subwiki),
        ),
        caneditpage: canEdit(wiki, subwiki, call),
        tags: tagsOf(site, TAG_AREA, pageid),
      };
    },

    mod_wiki_get_page_for_editing: ({ pageid, section }, call) => {
      const { page, wiki, subwiki } = requireEditablePage(pageid, call);
      const { data, now, user, site, say } = call;
      const { text, version } = currentPart(page, section, call) ?? refuseLostSection();
      data.locks = data.locks.filter(
        (lock) => lock.until > now && (lock.userid !== user.id || lock.pageid !== pageid),
      );
      const other = data.locks.find(
        (lock) => lock.pageid === pageid && (!section || !lock.section || lock.section === section),
      );
      data.locks.push({ pageid, section, userid: user.id, until: now + LOCK_TIME });

      return {
        title: say(page.title),
        content: text,
        files: pictureRecords(site, wiki, subwiki),
        timemodified: version.modified,
        lockedby: other && fullName(site.person(other.userid)!),
      };
    },

    mod_wiki_view_wiki: ({ wikiid }, call) =>
      noteView(call, requireWiki(call, { instance: wikiid }).module),

    mod_wiki_view_page: ({ pageid }, call) => {
      requirePage(pageid, call);

      return { status: true };
    },

    mod_wiki_new_page: ({ title, content, editid, ...owner }, call) => {
      const wiki = requireWiki(call, { instance: owner.wikiid });
      requireParticipant(call, wiki.module);
      const isThere = ownersIn(wiki, call).some((other) => isSameOwner(other, owner));
      if (!isThere || !canEdit(wiki, owner, call)) {
        refuse('nopermissions');
      }
      const { data, now, user } = call;
      const { id: subwikiid } = subwikiOf(data, owner);
      requireFreeTitle(title, subwikiid, call);
      const versions = [{ text: content, modified: now, by: user.id, editid }];
      const page = addPage(data, { subwikiid, title: title.trim(), versions });
      meetCondition(call, wiki.module, 'submit');

      return { pageid: page.id, timemodified: now };
    },

    mod_wiki_edit_page: ({ pageid, section, content, title, ...base }, call) => {
      const { page, wiki, subwiki } = requireEditablePage(pageid, call);
      const { data, now, user, say } = call;
      const { openChange } = page;
      if (openChange && openChange.by !== user.id) {
        // Somebody was quicker.
        page.openChange = undefined;
        data.locks = data.locks.filter((lock) => lock.pageid !== pageid || lock.until !== Infinity);
        save(page, openChange.text, openChange.by, now);
      }
      const last = page.versions.at(-1)!;
      // What is saved again takes the place of what was saved before, which may have had another heading.
      const isAgain = last.editid === base.editid && page.versions.length > 1;
      const before = { ...page, versions: page.versions.slice(0, isAgain ? -1 : undefined) };
      const { version } = currentPart(before, section, call) ?? refuseLostSection();
      requireNewest(version, base);
      if (title && title.trim() !== say(page.title)) {
        requireFreeTitle(title, subwiki.id, call);
        page.title = title.trim();
      }
      const text = replacePart(textOf(before.versions.at(-1)!, call), section, content);
      page.versions = before.versions;
      save(page, text, user.id, versionTime(now, last), base.editid);
      data.locks = data.locks.filter((lock) => lock.userid !== user.id || lock.pageid !== pageid);
      meetCondition(call, wiki.module, 'submit');

      return { pageid };
    },
  },

  files: {
    mod_wiki: ({ itemid, path, user }, call) => {
      if (!user) {
        return undefined;
      }
      requireSubwiki(itemid, { ...call, user });

      return Object.hasOwn(pictures, path)
        ? { filename: path, content: pictures[path] }
        : undefined;
    },
  },
});

export default wikiFeature;

otherUpdates['wiki'] = ({ instance }, { site }) => {
  const { subwikis, pages } = wikiFeature.of(site);
  const ids = subwikis.filter(({ wikiid }) => wikiid === instance).map(({ id }) => id);
  const inWiki = pages.filter(({ subwikiid }) => ids.includes(subwikiid));

  return newsOf(
    'pages',
    inWiki.map(({ versions }) => versions.at(-1)!),
  );
};

searchAreas['mod_wiki-page'] = (anyCall) => {
  const call = { ...anyCall, data: wikiFeature.of(anyCall.site) };
  const { subwikis, pages } = call.data;

  return wikis.flatMap((wiki) => {
    const owners = ownersIn(wiki, call);
    const ids = subwikis
      .filter((subwiki) => owners.some((owner) => isSameOwner(owner, subwiki)))
      .map(({ id }) => id);

    return pages
      .filter(({ subwikiid }) => ids.includes(subwikiid))
      .map(({ id, title, versions }) => {
        const { text, by, modified } = versions.at(-1)!;

        return {
          area: 'mod_wiki-page',
          id,
          course: wiki.module.course,
          cmid: wiki.module.id,
          title,
          text,
          path: addressOf(id),
          userid: by,
          time: modified,
        };
      });
  });
};

const addressOf = (pageid: number) => `/mod/wiki/view.php?pageid=${pageid}`;

/** The sub-wiki of a group, a person or all. It comes into being with its first page. */
function subwikiOf({ subwikis }: WikiData, owner: Omit<Subwiki, 'id'>): Subwiki {
  const { wikiid, groupid, userid } = owner;
  const found = subwikis.find((subwiki) => isSameOwner(subwiki, owner));
  const subwiki = found ?? { id: subwikis.length + 1, wikiid, groupid, userid };
  if (!found) {
    subwikis.push(subwiki);
  }

  return subwiki;
}

function addPage({ pages }: WikiData, page: Omit<WikiPage, 'id'>): WikiPage {
  const added = { id: pages.length + 1, ...page };
  pages.push(added);

  return added;
}

function save(page: WikiPage, text: Text, by: number, now: number, editid?: string): void {
  page.versions.push({ text, modified: versionTime(now, page.versions.at(-1)), by, editid });
}

function requireEditablePage(pageid: number, call: Call<WikiData>) {
  const found = requirePage(pageid, call);

  return canEdit(found.wiki, found.subwiki, call) ? found : refuse('nopermissions');
}

const refuseLostSection = () =>
  refuse('sectiongone', {
    en: 'This section was renamed or deleted meanwhile. Copy your text, and edit the whole page.',
    id: 'Bagian ini sudah diganti namanya atau dihapus. Salin teks Anda, lalu edit seluruh halaman.',
  });

function requireFreeTitle(title: string, subwikiid: number, call: Call<WikiData>): void {
  if (!title.trim()) {
    refuse('invalidparameter');
  }
  if (findPage(call, subwikiid, title)) {
    refuse('pageexists', {
      en: `There is a page “${title}” already. Give yours another title.`,
      id: `Halaman “${title}” sudah ada. Beri halaman Anda judul lain.`,
    });
  }
}

/** The page as people read it. */
function contentOf({ id, versions }: WikiPage, { id: subwikiid }: Subwiki, call: Call<WikiData>) {
  const { site, say } = call;
  const address = (page: string, params: Record<string, string>) =>
    `${site.url}/mod/wiki/${page}.php?${new URLSearchParams(params)}`;

  return readable(textOf(versions.at(-1)!, call), {
    contents: say({ en: 'On this page', id: 'Di halaman ini' }),
    editText: say({ en: 'Edit', id: 'Ubah' }),
    edit: (section) => address('edit', { pageid: String(id), section }),
    page: (title) => {
      const found = findPage(call, subwikiid, title);

      return found
        ? { url: site.url + addressOf(found.id), exists: true }
        : { url: address('create', { swid: String(subwikiid), title }), exists: false };
    },
  });
}

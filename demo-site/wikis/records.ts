import type { AddonModWikiOwner } from '../../src/activities/wiki/wiki.contract.ts';
import type { SiteFile } from '../../src/services/sites/protocol.contract.ts';
import { attachmentRecords } from '../core/attachments.ts';
import { contextOf } from '../core/contexts.ts';
import { fileUrl } from '../core/files.ts';
import { fullName } from '../core/people.ts';
import { refuse, requireById } from '../core/refusal.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import { requireActivity } from '../courses/activities.ts';
import { coursesOf, enrolmentOf, teaches } from '../courses/data.ts';
import type { Call, OpenCall } from '../feature.ts';
import { pictures } from '../media/pictures.ts';
import { partOf } from './page-text.ts';
import { type SamplePage, type Wiki, wikis } from './seed.ts';

export interface Subwiki extends AddonModWikiOwner {
  id: number;
}

interface WikiVersion {
  text: Text;
  modified: number;
  by: number;
  /** The edit that has made it. */
  editid?: string;
}

export interface WikiPage {
  id: number;
  subwikiid: number;
  title: Text;
  /** The newest one comes last. */
  versions: WikiVersion[];
  openChange?: SamplePage['openChange'];
}

export interface WikiData {
  subwikis: Subwiki[];
  pages: WikiPage[];
  /** Who is writing where, and until when that counts, in seconds. */
  locks: { pageid: number; section: string; userid: number; until: number }[];
}

export function requireWiki(call: Call, wanted: { cmid: number } | { instance: number }): Wiki {
  const { instance } = requireActivity(call, 'wiki', wanted);

  return requireById(wikis, instance);
}

/** The page, when the caller may read it. */
export function requirePage(pageid: number, call: Call<WikiData>) {
  const page = requireById(call.data.pages, pageid);

  return { page, ...requireSubwiki(page.subwikiid, call) };
}

export function requireSubwiki(subwikiid: number, call: Call<WikiData>) {
  const subwiki = requireById(call.data.subwikis, subwikiid);
  const wiki = requireWiki(call, { instance: subwiki.wikiid });

  return ownersIn(wiki, call).some((owner) => isSameOwner(owner, subwiki))
    ? { subwiki, wiki }
    : refuse('nopermissions');
}

export const isSameOwner = (a: AddonModWikiOwner, b: AddonModWikiOwner) =>
  a.wikiid === b.wikiid && a.groupid === b.groupid && a.userid === b.userid;

/** Whose pages the caller may read in a wiki, with their names. The caller's own come first. */
export function ownersIn(
  { id: wikiid, module, pagesOf }: Wiki,
  { site, user, data }: Call<WikiData>,
): (AddonModWikiOwner & { name: string })[] {
  const isTeacher = teaches(site, user, module.course);
  const all = { wikiid, groupid: 0, userid: 0, name: '' };
  if (pagesOf === 'groups') {
    const groups = coursesOf(site).groups.filter(({ courseid }) => courseid === module.course);
    const own = groups.filter(({ members }) => members.includes(user.id));
    const others = groups.filter((group) => !own.includes(group));

    return [...own, ...(isTeacher || module.groups === 'visible' ? others : [])].map(
      ({ id: groupid, name }) => ({ ...all, groupid, name }),
    );
  }
  if (pagesOf === 'people') {
    const writers = data.subwikis.filter((subwiki) => subwiki.wikiid === wikiid);
    const userids = isTeacher ? writers.map(({ userid }) => userid) : [user.id];

    return userids.map((userid) => ({ ...all, userid, name: fullName(site.person(userid)!) }));
  }

  return [all];
}

export function canEdit(
  wiki: Wiki,
  { groupid, userid }: AddonModWikiOwner,
  { site, user }: Call,
): boolean {
  const { course } = wiki.module;
  const group = coursesOf(site).groups.find(({ id }) => id === groupid);

  return (
    teaches(site, user, course) ||
    (!wiki.isReadOnly &&
      !!enrolmentOf(site, user, course) &&
      (!group || group.members.includes(user.id)) &&
      (!userid || userid === user.id))
  );
}

/** The page with this title, if there is one. Nobody tells "floods" from "Floods". */
export function findPage(
  { data, say }: Call<WikiData>,
  subwikiid: number,
  title: string,
): WikiPage | undefined {
  const plain = (text: string) => text.trim().toLowerCase();

  return data.pages.find(
    (page) => page.subwikiid === subwikiid && plain(say(page.title)) === plain(title),
  );
}

/** The text of a version, with the site's address filled in. */
export const textOf = ({ text }: Pick<WikiVersion, 'text'>, { say, site }: OpenCall): string =>
  say(text).replaceAll('@site/', `${site.url}/`);

/** The text of a page or a section as it is now, and the version that has made it so. */
export function currentPart({ versions }: WikiPage, section: string, call: Call) {
  const partIn = (version: WikiVersion) => partOf(textOf(version, call), section);
  const text = partIn(versions.at(-1)!);
  const last = versions.findLastIndex((version) => partIn(version) !== text);

  return text === undefined ? undefined : { text, version: versions[last + 1] };
}

// Their pictures.

const placeOf = ({ module }: Wiki, { id }: Subwiki) => ({
  contextid: contextOf('module', module.id),
  component: 'mod_wiki',
  area: 'attachments',
  itemid: id,
});

export const picturesUrl = (site: DemoSite, wiki: Wiki, subwiki: Subwiki): string =>
  fileUrl(site, { ...placeOf(wiki, subwiki), path: '' });

/** All that pages of a sub-wiki can show. */
export const pictureRecords = (site: DemoSite, wiki: Wiki, subwiki: Subwiki): SiteFile[] =>
  attachmentRecords(
    site,
    placeOf(wiki, subwiki),
    Object.entries(pictures).map(([filename, content]) => ({ filename, content, modified: 0 })),
  );

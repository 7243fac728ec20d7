import { Translate } from '@/services/lang/translate';
import { searchable } from '@/services/text/searchable';
import { CoreText } from '@/services/text/text';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { currentLocale } from '@/services/util/numbers';
import type { AddonModGlossaryRecord } from '../glossary.contract';
import type { AddonModGlossaryShownEntry } from '../shown-entry';

/** The ways to browse a glossary, with the keys of their names. */
export const WAYS = {
  letter: 'addon.mod_glossary.byletter',
  category: 'addon.mod_glossary.bycategory',
  date: 'addon.mod_glossary.bydate',
  author: 'addon.mod_glossary.byauthor',
};
export type AddonModGlossaryWay = keyof typeof WAYS;

/** Entries that belong together, such as those with one letter. */
export interface AddonModGlossaryPart {
  name: string;
  entries: AddonModGlossaryShownEntry[];
}

/** The parts of a glossary, in the order of a way to browse. */
export function partsOf(
  entries: AddonModGlossaryShownEntry[],
  { categories }: Pick<AddonModGlossaryRecord, 'categories'>,
  way: AddonModGlossaryWay,
): AddonModGlossaryPart[] {
  const { compare } = new Intl.Collator(currentLocale());
  const byConcept = (a: AddonModGlossaryShownEntry, b: AddonModGlossaryShownEntry) =>
    compare(a.concept, b.concept);
  const byDate = (a: AddonModGlossaryShownEntry, b: AddonModGlossaryShownEntry) =>
    b.timecreated - a.timecreated || b.id - a.id;
  const names = new Map(categories.map(({ id, name }) => [id, name]));
  const nameOf = {
    letter: ({ concept }: AddonModGlossaryShownEntry) => initialOf(concept),
    category: ({ categoryid }: AddonModGlossaryShownEntry) => names.get(categoryid) ?? '',
    date: ({ timecreated }: AddonModGlossaryShownEntry) =>
      CoreTimeUtils.userDate(timecreated * 1000, 'core.strftimemonthyear'),
    author: ({ userfullname }: AddonModGlossaryShownEntry) => userfullname,
  }[way];
  const parts = Map.groupBy(entries.toSorted(way === 'date' ? byDate : byConcept), nameOf);
  // What has no category comes last.
  const compareNames = ([a]: [string, unknown], [b]: [string, unknown]) =>
    Number(!a) - Number(!b) || compare(a, b);

  return (way === 'date' ? [...parts] : [...parts].sort(compareNames)).map(([name, inside]) => ({
    name: name || Translate.instant('addon.mod_glossary.nocategory'),
    entries: inside,
  }));
}

/** Those that fit a search: first what is called so, then what tells of it. */
export function findEntries(
  entries: AddonModGlossaryShownEntry[],
  search: string,
): AddonModGlossaryShownEntry[] {
  const wanted = searchable(search).trim();
  const words = wanted.split(/\s+/);
  const { compare } = new Intl.Collator(currentLocale());

  return entries
    .map((entry) => ({ entry, ...textsOf(entry) }))
    .filter(({ names, definition }) =>
      words.every((word) => definition.includes(word) || names.some((name) => name.includes(word))),
    )
    .map(({ entry, names }) => ({ entry, rank: rankOf(names, wanted) }))
    .sort((a, b) => a.rank - b.rank || compare(a.entry.concept, b.entry.concept))
    .map(({ entry }) => entry);
}

const rankOf = (names: string[], wanted: string) =>
  names.some((name) => name.startsWith(wanted))
    ? 0
    : names.some((name) => name.includes(wanted))
      ? 1
      : 2;

const initialOf = (concept: string) =>
  searchable(concept.trim())
    .match(/^[\p{L}\p{N}]/u)?.[0]
    .toUpperCase() ?? '#';

/** People search at each key, and looking through markup takes time. */
const knownTexts = new WeakMap<object, { names: string[]; definition: string }>();

function textsOf(entry: AddonModGlossaryShownEntry) {
  const { concept, aliases, definition } = entry;
  const texts = knownTexts.get(entry) ?? {
    names: [concept, ...aliases].map(searchable),
    definition: searchable(CoreText.cleanTags(definition)),
  };
  knownTexts.set(entry, texts);

  return texts;
}

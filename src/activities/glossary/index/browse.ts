import { Translate } from '@/services/lang/translate';
import { CoreText } from '@/services/text/text';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { currentLocale } from '@/services/util/numbers';
import type { AddonModGlossaryRecord } from '../glossary.contract';
import type { AddonModGlossaryShownEntry } from '../shown-entry';

/** The ways to browse a glossary, with the keys of their names. */
export const MODES = {
  letter: 'addon.mod_glossary.byletter',
  category: 'addon.mod_glossary.bycategory',
  author: 'addon.mod_glossary.byauthor',
  newest: 'addon.mod_glossary.bynewest',
};
export type AddonModGlossaryMode = keyof typeof MODES;

export interface AddonModGlossaryChoice {
  mode: AddonModGlossaryMode;
  search: string;
}

/** An entry in the list, with what stands above it when it is the first one of its kind. */
export type AddonModGlossaryListedEntry = AddonModGlossaryShownEntry & { heading?: string };

/** Those that fit a search. */
export function findEntries(
  entries: AddonModGlossaryShownEntry[],
  search: string,
): AddonModGlossaryShownEntry[] {
  const words = plain(search).split(/\s+/).filter(Boolean);

  return entries.filter(({ concept, aliases, definition }) => {
    const text = words.length
      ? plain([concept, ...aliases, CoreText.cleanTags(definition)].join(' '))
      : '';
    return words.every((word) => text.includes(word));
  });
}

/** The entries that fit a search, in the order of a way to browse. */
export function arrangeEntries(
  glossary: AddonModGlossaryRecord,
  { mode, search }: AddonModGlossaryChoice,
): AddonModGlossaryListedEntry[] {
  const { compare } = new Intl.Collator(currentLocale());
  const entries = findEntries(glossary.entries, search)
    .map((entry) => ({ ...entry, heading: headingOf(entry, glossary, mode) }))
    .sort((a, b) =>
      mode === 'newest'
        ? b.timecreated - a.timecreated || b.id - a.id
        : compare(a.heading, b.heading) || compare(a.concept, b.concept),
    );
  const isFirst = (index: number) => entries[index - 1]?.heading !== entries[index].heading;

  return entries.map((entry, index) => ({
    ...entry,
    heading: isFirst(index) ? entry.heading : undefined,
  }));
}

function headingOf(
  { concept, categoryid, userfullname, timecreated }: AddonModGlossaryShownEntry,
  { categories }: AddonModGlossaryRecord,
  mode: AddonModGlossaryMode,
): string {
  switch (mode) {
    case 'letter':
      return plain(concept).charAt(0).toUpperCase();
    case 'category':
      return (
        categories.find(({ id }) => id === categoryid)?.name ??
        Translate.instant('addon.mod_glossary.nocategory')
      );
    case 'author':
      return userfullname;
    case 'newest':
      return CoreTimeUtils.userDate(timecreated * 1000, 'core.strftimemonthyear');
  }
}

/** Without accents and capitals. */
const plain = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().trim();

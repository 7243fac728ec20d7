import { searchable } from '@/services/text/searchable';
import { currentLocale } from '@/services/util/numbers';
import type { AddonModDataChoice } from '../data-service';
import { type AddonModDataField, type AddonModDataSearch, DATA_SORT } from '../data.contract';
import { AddonModDataFieldsDelegate } from '../fields/kinds';
import type { AddonModDataShownContent, AddonModDataShownEntry } from '../shown-entry';

/** Whether an entry on this device is what somebody looks for. */
export function fits(
  entry: AddonModDataShownEntry,
  fields: AddonModDataField[],
  { groupId, search }: Pick<AddonModDataChoice, 'groupId' | 'search'>,
): boolean {
  const isInGroup = !groupId || !entry.groupid || entry.groupid === groupId;

  return isInGroup && (!search || isFound(entry, fields, search));
}

/** Puts entries on this device into an order as the site would. */
export function sortEntries(
  entries: AddonModDataShownEntry[],
  fields: AddonModDataField[],
  { sort, order }: AddonModDataChoice,
): AddonModDataShownEntry[] {
  const { compare } = new Intl.Collator(currentLocale(), { numeric: true });
  const field = fields.find(({ id }) => id === sort);
  const keyOf = (entry: AddonModDataShownEntry) =>
    field
      ? textIn(entry, field)
      : sort === DATA_SORT.author
        ? entry.userfullname
        : String(sort === DATA_SORT.timemodified ? entry.timemodified : entry.timecreated);
  const direction = order === 'ASC' ? 1 : -1;

  return entries.toSorted((a, b) => direction * (compare(keyOf(a), keyOf(b)) || a.id - b.id));
}

/** What tells an entry from others: the first text in it. */
export function titleOf(
  contents: Pick<AddonModDataShownContent, 'fieldid' | 'value'>[],
  fields: AddonModDataField[],
): string {
  const texts = fields.map((field) => textOf(contents, field));

  return texts.find(Boolean)?.slice(0, 100) ?? '';
}

function isFound(
  entry: AddonModDataShownEntry,
  fields: AddonModDataField[],
  { text, author, fields: wanted }: AddonModDataSearch,
): boolean {
  const has = (there: string, part: string) => searchable(there).includes(searchable(part.trim()));

  return (
    has(entry.userfullname, author) &&
    (!text || fields.some((field) => has(textIn(entry, field), text))) &&
    fields.every((field) => {
      const parts = [wanted[field.id] ?? []].flat();
      const isExact = AddonModDataFieldsDelegate.getKind(field.type)?.isChosen;
      const value = entry.contents.find(({ fieldid }) => fieldid === field.id)?.value;

      return parts.every((part) =>
        isExact ? [value].flat().includes(part) : has(textIn(entry, field), part),
      );
    })
  );
}

const textIn = ({ contents }: AddonModDataShownEntry, field: AddonModDataField) =>
  textOf(contents, field);

function textOf(
  contents: Pick<AddonModDataShownContent, 'fieldid' | 'value'>[],
  { id, type }: AddonModDataField,
): string {
  const value = contents.find(({ fieldid }) => fieldid === id)?.value;

  return value ? (AddonModDataFieldsDelegate.getKind(type)?.textOf(value) ?? '') : '';
}

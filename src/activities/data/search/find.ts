import { CoreFileHelper, type CoreFormFile } from '@/services/files/file-helper';
import { searchable } from '@/services/text/searchable';
import { currentLocale } from '@/services/util/numbers';
import { CoreUtils } from '@/services/util/utils';
import { escapeText, writePlainText } from '@/ui/rich-text-editor/plain-text';
import type { AddonModDataChoice } from '../data-service';
import {
  type AddonModDataField,
  type AddonModDataOrder,
  type AddonModDataSearch,
  DATA_SORT,
} from '../data.contract';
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
export function sortEntries<Entry extends AddonModDataShownEntry>(
  entries: Entry[],
  fields: AddonModDataField[],
  { sort, order }: AddonModDataOrder,
): Entry[] {
  const field = fields.find(({ id }) => id === sort);
  const compare =
    field?.type === 'number'
      ? (a: string, b: string) => Number(a) - Number(b)
      : new Intl.Collator(currentLocale(), { numeric: true }).compare;
  const keyOf = (entry: AddonModDataShownEntry) =>
    field
      ? sortKey(entry, field)
      : sort === DATA_SORT.author
        ? entry.userfullname
        : String(sort === DATA_SORT.timemodified ? entry.timemodified : entry.timecreated);
  const direction = order === 'ASC' ? 1 : -1;

  return entries.toSorted((a, b) => direction * (compare(keyOf(a), keyOf(b)) || a.id - b.id));
}

/** Dates and numbers follow each other as the site keeps them, not as people read them. */
function sortKey(entry: AddonModDataShownEntry, field: AddonModDataField): string {
  const value = valueIn(entry, field);
  const isKept = AddonModDataFieldsDelegate.getKind(field.type)?.isChosen;

  return isKept && typeof value === 'string' ? value : textIn(entry, field);
}

/** What tells an entry from others: the first text in it, else the name of a file. */
export function titleOf(contents: AddonModDataShownContent[], fields: AddonModDataField[]): string {
  // Most have it in their first field. The texts of others, such as dates, take time to make.
  for (const field of fields) {
    const text = textOf(contents, field);
    if (text) {
      return text.slice(0, 100);
    }
  }
  const [name = ''] = contents.flatMap(({ files }) => files.map(nameOf)).filter(Boolean);

  return name.slice(0, 100);
}

/** What somebody has written in an entry, as markup. */
export const describe = (
  contents: AddonModDataShownContent[],
  fields: AddonModDataField[],
): string =>
  fields
    .map(({ id, type, name }) => {
      const kind = AddonModDataFieldsDelegate.getKind(type);
      const value = contents.find(({ fieldid }) => fieldid === id)?.value;
      const text =
        kind && value ? (kind.markupOf?.(value) ?? writePlainText(kind.textOf(value))) : '';

      return text && `<h3>${escapeText(name)}</h3>${text}`;
    })
    .join('');

const nameOf = (file: CoreFormFile) =>
  CoreUtils.isFileEntry(file) ? file.name : CoreFileHelper.getFilenameFromPath(file);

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
      const value = valueIn(entry, field);

      return parts.every((part) =>
        isExact ? [value].flat().includes(part) : has(textIn(entry, field), part),
      );
    })
  );
}

const valueIn = ({ contents }: AddonModDataShownEntry, { id }: AddonModDataField) =>
  contents.find(({ fieldid }) => fieldid === id)?.value;

const textIn = ({ contents }: AddonModDataShownEntry, field: AddonModDataField) =>
  textOf(contents, field);

function textOf(contents: AddonModDataShownContent[], { id, type }: AddonModDataField): string {
  const value = contents.find(({ fieldid }) => fieldid === id)?.value;

  return value ? (AddonModDataFieldsDelegate.getKind(type)?.textOf(value) ?? '') : '';
}

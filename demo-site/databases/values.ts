/*
 * Turns the values of database entries from the form in which they are kept into the one people
 * read, and back, and tests entries against a search. Options are kept by their English text, and
 * both directions find them by the same lookup, which accepts either language. The search works on
 * values as given, with lists and records flattened to one text where a partial match is enough.
 */
import type {
  AddonModDataSearch,
  AddonModDataValue,
} from '../../src/activities/data/data.contract.ts';
import type { Text } from '../core/text.ts';
import type { OpenCall } from '../feature.ts';
import type { DataField, StoredValue } from './seed.ts';

type Say = OpenCall['say'];

/** What people read in a field: texts of the school are there in both languages. */
export function valueIn(
  field: DataField,
  stored: StoredValue | undefined,
  say: Say,
): AddonModDataValue | undefined {
  // An option that the field doesn't list stays as it is.
  const translate = (option: string) => say(optionOf(field, option) ?? option);
  if (Array.isArray(stored)) {
    return stored.map(translate);
  }
  if (typeof stored === 'object') {
    // Only a text in two languages has `en`; other records pass unchanged.
    return 'en' in stored ? say(stored) : stored;
  }

  return stored && field.options ? translate(stored) : stored;
}

/** The same as it is kept. */
export function toStore(field: DataField, value: AddonModDataValue): StoredValue {
  // For an option { en: 'Yes', id: 'Ya' }, both 'Ya' and 'Yes' become 'Yes'.
  const toEnglish = (option: string) => {
    const known = optionOf(field, option);
    return typeof known === 'object' ? known.en : option;
  };

  return !field.options || (typeof value === 'object' && !Array.isArray(value))
    ? value
    : Array.isArray(value)
      ? value.map(toEnglish)
      : toEnglish(value);
}

const optionOf = (field: DataField, option: string): Text | undefined =>
  field.options?.find((text) =>
    typeof text === 'string' ? text === option : [text.en, text.id].includes(option),
  );

/** A value as one text, to search and sort by it. */
export function textOf(value: AddonModDataValue | undefined): string {
  return typeof value === 'object' ? Object.values(value).join(' ') : (value ?? '');
}

/**
 * Compared whole, so that a search for '1' doesn't find '10'.
 */
const exactTypes = ['number', 'date', 'menu', 'multimenu', 'checkbox'];

/** Whether an entry is what somebody looks for. */
export function isFound(
  author: string,
  fields: { field: DataField; value: AddonModDataValue | undefined }[],
  search: AddonModDataSearch,
): boolean {
  // NFD splits 'é' into 'e' and a mark, which is then dropped. Tags become spaces, so that words
  // around them don't run together.
  const plain = (text: string) =>
    text.normalize('NFD').replace(/\p{M}/gu, '').replace(/<.*?>/g, ' ').toLowerCase();
  const has = (text: string, part: string) => plain(text).includes(plain(part).trim());

  // An empty author or text limits nothing, and neither does a field that isn't searched. Of
  // several wanted options, an entry must have all.
  return (
    has(author, search.author) &&
    (!search.text || fields.some(({ value }) => has(textOf(value), search.text))) &&
    fields.every(({ field, value }) =>
      [search.fields[field.id] ?? []]
        .flat()
        .every((wanted) =>
          exactTypes.includes(field.type)
            ? [value].flat().includes(wanted)
            : has(textOf(value), wanted),
        ),
    )
  );
}

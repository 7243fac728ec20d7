import { chooseLanguage } from './multilang';
import { onOneLine } from './one-line';

/** A course, a group or the like, to be chosen from a list. */
export interface CoreChoice {
  id: number;
  name: string;
}

/** Names as lists show them: sites send markup, and some names in several languages. */
export const toChoices = (records: CoreChoice[]): CoreChoice[] =>
  records.map(({ id, name }) => ({ id, name: onOneLine(chooseLanguage(name)) }));

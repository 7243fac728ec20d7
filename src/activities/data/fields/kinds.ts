import { CHECKBOX, MENU, SEVERAL } from './choices';
import { DATE } from './date';
import type { AddonModDataFieldKind } from './field-kind';
import { FILE, PICTURE } from './files';
import { LINK } from './link';
import { LONG_TEXT } from './long-text';
import { NUMBER } from './number';
import { PLACE } from './place';
import { TEXT } from './text';

// eslint-disable-next-line @typescript-eslint/no-explicit-any
const KINDS = new Map<string, AddonModDataFieldKind<any>>([
  ['text', TEXT],
  ['textarea', LONG_TEXT],
  ['number', NUMBER],
  ['date', DATE],
  ['menu', MENU],
  ['multimenu', SEVERAL],
  ['checkbox', CHECKBOX],
  ['url', LINK],
  ['picture', PICTURE],
  ['file', FILE],
  ['latlong', PLACE],
]);

/** Knows the kinds of fields that databases can have. */
export const AddonModDataFieldsDelegate = {
  /** Nothing for a kind that only the site has: the app leaves such a field as it is. */
  getKind: (type: string): AddonModDataFieldKind | undefined => KINDS.get(type),
};

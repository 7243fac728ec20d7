import { Directive, input, type Type } from '@angular/core';
import type { FormControl } from '@angular/forms';

import type { CoreFormFile } from '@/services/files/file-helper';
import type { TemplatePart } from '@/ui/safe-template/fill-template';
import type { AddonModDataField, AddonModDataRecord, AddonModDataValue } from '../data.contract';
import type { AddonModDataShownContent } from '../shown-entry';

/** All that a database has to know of one kind of fields. */
export interface AddonModDataFieldKind<Value extends AddonModDataValue = AddonModDataValue> {
  /** Where people fill it in. */
  input: Type<AddonModDataFieldInput<Value>>;
  empty: Value;
  hasFiles?: boolean;
  /** Whether people choose the value, so that they look for it in the same way. Other fields are searched as text. */
  isChosen?: boolean;
  /** As people read and search it. */
  textOf(value: Value): string;
  /** All that somebody has written there, as markup, when that is more than its text. */
  markupOf?(value: Value): string;
  /** For what may hold something that isn't text. */
  isEmpty?(value: Value): boolean;
  /** How it looks in an entry, when that is more than its text. Not asked for empty ones. */
  show?(
    content: AddonModDataShownContent & { value: Value },
    place: AddonModDataRecord,
  ): TemplatePart;
  /** The key of what is wrong with a value. */
  findProblem?(value: Value): string | undefined;
}

/** Whether somebody has filled in a field. */
export function isFilled(
  kind: AddonModDataFieldKind,
  { value, files }: Pick<AddonModDataShownContent, 'value' | 'files'>,
): boolean {
  return kind.hasFiles ? !!files.length : !(kind.isEmpty?.(value) ?? !kind.textOf(value).trim());
}

/** Where people fill in a field, or say what they look for in it. */
@Directive()
export abstract class AddonModDataFieldInput<Value extends AddonModDataValue = AddonModDataValue> {
  readonly field = input.required<AddonModDataField>();
  readonly control = input.required<FormControl<Value>>();
  /** The files of the field, which change in place. */
  readonly files = input<CoreFormFile[]>([]);
  readonly database = input.required<AddonModDataRecord>();
  /** Whether it is part of a search, where nothing has to be filled in. */
  readonly isSearch = input(false);
}

/** What the files in entries belong to, for the pieces that show them. */
export const ownerOf = ({ cmid, course }: AddonModDataRecord) => ({
  component: 'mod_data',
  componentId: cmid,
  contextLevel: 'module',
  contextInstanceId: cmid,
  courseId: course,
});

import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import type { AddonModDataRecord, AddonModDataValue } from './data.contract';

/** What somebody has filled in for an entry. */
export interface AddonModDataInput {
  groupId: number;
  /** By the ids of the fields. */
  values: Record<number, AddonModDataValue>;
  /** The field of each file. The files themselves are kept beside. */
  fileFields: number[];
}

export interface AddonModDataWrittenEntry extends AddonModDataInput, SiteChangeBase {
  databaseId: number;
  /** What tells the entry from others. */
  title: string;
  /** All that somebody has written, as markup. */
  text: string;
  /** The fields whose files the site doesn't have yet, or has to take away. */
  changedFiles: number[];
}

/** What somebody has filled in, field by field. */
export const contentsOf = <File>({ values, fileFields }: AddonModDataInput, files: File[]) =>
  Object.entries(values).map(([id, value]) => ({
    fieldid: Number(id),
    value,
    files: filesOfField(Number(id), fileFields, files),
  }));

/** The files of one field, of all those that are kept with an entry. */
export const filesOfField = <File>(fieldId: number, fileFields: number[], files: File[]): File[] =>
  files.filter((_, index) => fileFields[index] === fieldId);

/** Whether others see an entry of the person at once. */
export const isApprovedAtOnce = ({ approval, canapprove }: AddonModDataRecord): boolean =>
  !approval || canapprove;

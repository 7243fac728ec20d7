import type {
  AddonModDataRecord,
  AddonModDataValue,
  AddonModDataValues,
} from '../../src/activities/data/data.contract.ts';
import type { Attachment } from '../core/attachments.ts';
import type { Text } from '../core/text.ts';
import type { WrittenItem } from '../core/written-items.ts';
import type { Module } from '../courses/seed.ts';
import { oddDatabases, oddEntries } from './odd-databases.ts';
import { interviews, interviewsDatabase } from './interviews.ts';
import { riverLife, riverLifeDatabase } from './river-life.ts';

export interface DataField {
  id: number;
  type: keyof AddonModDataValues;
  /** Templates call it by its English name. */
  name: Text;
  description?: Text;
  required?: boolean;
  /** Entries hold their English texts. */
  options?: Text[];
}

/** A database and its rules. */
export interface Database extends Partial<
  Pick<AddonModDataRecord, 'csstemplate' | 'comments' | 'approval' | 'assessed' | 'scale'>
> {
  id: number;
  module: Module;
  fields: DataField[];
  /** The header, an entry and the footer. */
  listtemplate?: [string, string, string];
  singletemplate?: Text;
  /** In days from when the site starts. */
  opensAfter?: number;
  closesAfter?: number;
  /** How many entries somebody adds before seeing others, and in all. */
  entriestoview?: number;
  entriestoadd?: number;
}

export type StoredValue = AddonModDataValue | Text;

export interface DataEntry extends WrittenItem {
  databaseid: number;
  groupid: number;
  approved: boolean;
  /** By the ids of the fields. */
  values: Record<number, StoredValue>;
  files: Record<number, Attachment[]>;
}

/** An entry as the school begins with it. */
export interface SampleEntry {
  by: number;
  group?: number;
  /** Days since it was written. */
  days: number;
  values: Record<number, StoredValue>;
  files?: Partial<Record<number, Pick<Attachment, 'filename' | 'content'>>>;
  unapproved?: boolean;
  tags?: string[];
  /** What people have given, by their ids. */
  ratings?: Record<number, number>;
  comments?: { by: number; text: Text }[];
}

export const databases: Database[] = [riverLifeDatabase, interviewsDatabase, ...oddDatabases];

export const samples: [databaseid: number, entries: SampleEntry[]][] = [
  [riverLifeDatabase.id, riverLife],
  [interviewsDatabase.id, interviews],
  ...oddEntries,
];

import type { Attachment } from '../core/attachments.ts';
import type { Text } from '../core/text.ts';
import type { WrittenItem } from '../core/written-items.ts';
import type { Module } from '../courses/seed.ts';
import { guestWords, guestWordsGlossary } from './guest-words.ts';
import { riverGlossary, riverWords } from './river-words.ts';

/** A glossary and its rules. */
export interface Glossary {
  id: number;
  module: Module;
  categories: { id: number; name: Text }[];
  canadd: boolean;
  /** Whether others see entries of students only once a teacher has approved them. */
  needsApproval: boolean;
  allowcomments: boolean;
  maxattachments: number;
  /** One of `RATING_AGGREGATES`, and the scale; 0 when nobody rates. */
  assessed: number;
  scale: number;
}

export interface GlossaryEntry extends WrittenItem {
  glossaryid: number;
  concept: Text;
  /** Markup. "@pictures/" stands for where the school's pictures lie. */
  definition: Text;
  aliases: string[];
  categoryid: number;
  approved: boolean;
  attachments: Attachment[];
}

/** An entry as the school begins with it. */
export interface SampleEntry {
  category?: number;
  by: number;
  /** Days since it was written. */
  days: number;
  word: Text;
  means: Text;
  also?: string[];
  unapproved?: boolean;
  files?: Pick<Attachment, 'filename' | 'content'>[];
  tags?: string[];
  /** What people have given, by their ids. */
  ratings?: Record<number, number>;
  comments?: { by: number; text: Text }[];
}

export const glossaries: Glossary[] = [riverGlossary, guestWordsGlossary];

export const samples: { glossary: Glossary; entries: SampleEntry[] }[] = [
  { glossary: riverGlossary, entries: riverWords },
  { glossary: guestWordsGlossary, entries: guestWords },
];

import type { DbRequest, DbResult } from './messages';

/** Holds the answers to what a start asks the databases, in the browser's private file system. */
export const ANSWERS_FILE = 'start-answers.json';
/** Raise it with every change of the file's form. */
const VERSION = 1;
/** Making a table that is there changes nothing. */
const READING = /^(select|create table if not exists) /i;

export function isReading({ statements, upgrade, remove }: DbRequest): boolean {
  return !upgrade && !remove && statements.every(({ sql }) => READING.test(sql));
}

export function keyOf({ database, statements }: DbRequest): string {
  return toText([database, statements]);
}

/** What a start has asked, with the answers. */
export type KeptAnswers = [key: string, answer: DbResult[]][];

export function writeAnswers(answers: KeptAnswers): string {
  return toText({ version: VERSION, answers });
}

/** None when another version of the app has written the file. */
export function readAnswers(text: string): KeptAnswers {
  const { version, answers } = fromText<{ version?: number; answers: KeptAnswers }>(text);

  return version === VERSION ? answers : [];
}

export function toText(value: unknown): string {
  return JSON.stringify(value, (_, part) =>
    part instanceof Uint8Array ? { bytes: [...part] } : part,
  );
}

function fromText<Value>(text: string): Value {
  return JSON.parse(text, (_, part) => (part?.bytes ? new Uint8Array(part.bytes) : part));
}

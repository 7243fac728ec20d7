import type { DbRequest } from './messages';

/** Holds the answers to what a start asks the databases, in the browser's private file system. */
export const ANSWERS_FILE = 'start-answers.json';
/** Making a table that is there changes nothing. */
const READING = /^(select|create table if not exists) /i;

export function isReading({ statements, upgrade, remove }: DbRequest): boolean {
  return !upgrade && !remove && statements.every(({ sql }) => READING.test(sql));
}

export function keyOf({ database, statements }: DbRequest): string {
  return toText([database, statements]);
}

export function toText(value: unknown): string {
  return JSON.stringify(value, (_, part) =>
    part instanceof Uint8Array ? { bytes: [...part] } : part,
  );
}

export function fromText<Value>(text: string): Value {
  return JSON.parse(text, (_, part) => (part?.bytes ? new Uint8Array(part.bytes) : part));
}

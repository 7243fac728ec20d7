import { readdirSync, readFileSync } from 'node:fs';

import { strToU8, zipSync } from 'fflate';

import type { Text } from '../../core/text.ts';
import { printPages } from '../../media/documents.ts';

/** What a package of ours teaches. */
export interface Lesson {
  /** Each is a part of its own, at `part.html?no=1`. */
  parts: {
    title: Text;
    steps: { title: Text; text: Text; water: string }[];
    /** The first option is the right one. */
    question?: { text: Text; options: Text[] };
  }[];
  /** A plain page, `words.html`. */
  words?: { title: Text; list: { word: Text; meaning: Text }[] };
  /** How many letters it stores for itself. */
  memory?: number;
}

/** Built as it was done around 2005: of frames that lead each other, written in ISO-8859-1. Its files lie in `frames`. */
export const OLD_COURSE = 'frames';

type Content = Lesson | typeof OLD_COURSE;

const zips = new Map<Content, Uint8Array>();

/** The package, as authors export it. It is always the same, so that nobody loads it twice. */
export function zipOf(content: Content): Uint8Array {
  let zip = zips.get(content);
  if (!zip) {
    const files = content === OLD_COURSE ? filesOfOldCourse() : filesOf(content);
    zip = zipSync(files, { mtime: '2026-01-01' });
    zips.set(content, zip);
  }

  return zip;
}

function filesOf(lesson: Lesson): Record<string, Uint8Array> {
  const files = {
    'imsmanifest.xml': '<?xml version="1.0"?><manifest identifier="tavrek-demo" version="1.2"/>',
    'content.js': `window.LESSON = ${JSON.stringify(lesson)};`,
    ...Object.fromEntries(PAGES.map((name) => [name, read(`pages/${name}`)])),
    'library/scorm.js': readFileSync(new URL(import.meta.resolve('@gamestdio/scorm')), 'utf8'),
  };

  return Object.fromEntries(Object.entries(files).map(([name, text]) => [name, strToU8(text)]));
}

function filesOfOldCourse(): Record<string, Uint8Array> {
  const names = readdirSync(new URL(OLD_COURSE, import.meta.url), { recursive: true });
  const files = names.map(String).filter((name) => name.includes('.'));

  return {
    ...Object.fromEntries(
      files.map((name) => [name, strToU8(read(`${OLD_COURSE}/${name}`), true)]),
    ),
    'plan.pdf': printPages(['A walk through old Jakarta\nThe square\nThe harbour\nThe bridge']),
  };
}

const read = (name: string) => readFileSync(new URL(name, import.meta.url), 'utf8');

const PAGES = ['part.html', 'lesson.js', 'words.html', 'look.html', 'style.css'];

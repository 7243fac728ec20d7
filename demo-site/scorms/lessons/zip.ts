import { readFileSync } from 'node:fs';

import { strToU8, zipSync } from 'fflate';

import type { Text } from '../../core/text.ts';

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

const zips = new Map<Lesson, Uint8Array>();

/** The package, as authors export it. It is always the same, so that nobody loads it twice. */
export function zipOf(lesson: Lesson): Uint8Array {
  let zip = zips.get(lesson);
  if (!zip) {
    const read = (name: string) => readFileSync(new URL(`pages/${name}`, import.meta.url), 'utf8');
    const files = {
      'imsmanifest.xml': '<?xml version="1.0"?><manifest identifier="tavrek-demo" version="1.2"/>',
      'content.js': `window.LESSON = ${JSON.stringify(lesson)};`,
      ...Object.fromEntries(PAGES.map((name) => [name, read(name)])),
      'library/scorm.js': readFileSync(new URL(import.meta.resolve('@gamestdio/scorm')), 'utf8'),
    };
    zip = zipSync(
      Object.fromEntries(Object.entries(files).map(([name, text]) => [name, strToU8(text)])),
      { mtime: '2026-01-01' },
    );
    zips.set(lesson, zip);
  }

  return zip;
}

const PAGES = ['part.html', 'lesson.js', 'words.html', 'look.html', 'style.css'];

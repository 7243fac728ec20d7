/*
 * Builds the .h5p archives of the demo exercises, and the content JSON that both the archive and
 * the site's player hand to the exercise script. An archive holds the manifest, the content, the
 * exercise library and, if asked for, a number of generated libraries. Archives are kept in memory
 * by exercise and language.
 */
import { readFileSync } from 'node:fs';

import { strToU8, zipSync } from 'fflate';

import { type Language, say, type Text } from '../core/text.ts';

/** A question. People choose from options, or fill the gaps in a text, which are written as "___". Texts are markup. */
export interface Task {
  question: Text;
  /**
   * A task has either options with correct, or a text with gaps; the seed takes it for a choice as
   * soon as options are there.
   */
  options?: Text[];
  /** The places of the right options. */
  correct?: number[];
  text?: Text;
  /**
   * One entry for each ___ in the text, in the same order.
   */
  gaps?: Text[];
  hint?: Text;
}

export interface Exercise {
  name: string;
  title: Text;
  tasks: Task[];
  /** How many more libraries its package has. */
  libraryCount?: number;
}

const words: Record<string, Text> = {
  check: { en: 'Check', id: 'Periksa' },
  next: { en: 'Next', id: 'Lanjut' },
  right: { en: 'That’s right.', id: 'Benar.' },
  wrong: { en: 'Not quite.', id: 'Belum tepat.' },
  end: { en: 'You are through.', id: 'Kamu sudah selesai.' },
  again: { en: 'Try again', id: 'Coba lagi' },
};

/**
 * Name and version must agree with the folder below, and the name with the class that the player
 * creates.
 */
const library = { machineName: 'H5P.Exercise', majorVersion: 1, minorVersion: 2 };
const folder = 'H5P.Exercise-1.2';
const LANGUAGES = 27;

/**
 * Resolved against this module, so it doesn't matter from which directory the server was started.
 * A missing file throws.
 */
export const readPart = (name: string): string =>
  readFileSync(new URL(`exercise/${name}`, import.meta.url), 'utf8');

/** What the library gets. */
export function contentOf({ title, tasks }: Exercise, language: Language): object {
  // Lets undefined through. JSON.stringify then leaves the key out, so a task with options carries
  // no text or gaps.
  const tell = (text: Text | undefined) => text && say(text, language);

  return {
    title: tell(title),
    words: Object.fromEntries(Object.entries(words).map(([name, text]) => [name, tell(text)])),
    tasks: tasks.map(({ question, options, correct, text, gaps, hint }) => ({
      ...{ question: tell(question), options: options?.map(tell), correct },
      ...{ text: tell(text), gaps: gaps?.map(tell), hint: tell(hint) },
    })),
  };
}

/** A library as there are many: a little script, and its texts in all languages. */
function makeLibrary(number: number) {
  const name = { machineName: `H5P.Part${number}`, majorVersion: 1, minorVersion: 0 };
  const folder = `${name.machineName}-1.0`;
  const details = { ...name, title: `Part ${number}`, patchVersion: 0, runnable: 0 };
  // The numbers come from a formula and not from chance, so the bytes are the same at each start:
  // library 2, language 3 has 30 at place 5.
  const texts = Array.from({ length: LANGUAGES }, (_, language) => [
    `${folder}/language/${language}.json`,
    JSON.stringify(Array.from({ length: 800 }, (_entry, at) => (number * language * at) % 9973)),
  ]);

  // The name goes into the dependencies of the manifest, the files into the archive. That makes 29
  // files for a library, and 60 × 29 = 1740 for an exercise with a libraryCount of 60.
  return {
    name,
    files: {
      [`${folder}/library.json`]: JSON.stringify({
        ...details,
        preloadedJs: [{ path: 'part.js' }],
      }),
      [`${folder}/part.js`]: `H5P.Part${number} = class {};`,
      ...(Object.fromEntries(texts) as Record<string, string>),
    },
  };
}

/**
 * Lives as long as the process, so later changes to an exercise or its script show after a
 * restart. Callers get the stored array itself and must not write to it.
 */
const packages = new Map<string, Uint8Array>();

/** The package as authors export it. It is always the same, so that nobody loads it twice. */
export function packageOf(exercise: Exercise, language: Language): Uint8Array {
  const key = `${exercise.name} ${language}`;
  let content = packages.get(key);
  if (!content) {
    const libraries = Array.from({ length: exercise.libraryCount ?? 0 }, (_, index) =>
      makeLibrary(index + 1),
    );
    // Paths inside the archive. The generated libraries stand before the exercise library in the
    // dependencies and have folders of their own, so no path overwrites another.
    const files: Record<string, string> = {
      'h5p.json': JSON.stringify({
        title: say(exercise.title, language),
        language,
        mainLibrary: library.machineName,
        embedTypes: ['div'],
        license: 'CC BY',
        preloadedDependencies: [...libraries.map(({ name }) => name), library],
      }),
      'content/content.json': JSON.stringify(contentOf(exercise, language)),
      [`${folder}/library.json`]: JSON.stringify({
        ...library,
        title: 'Exercise',
        patchVersion: 0,
        runnable: 1,
        preloadedJs: [{ path: 'exercise.js' }],
        preloadedCss: [{ path: 'exercise.css' }],
      }),
      [`${folder}/exercise.js`]: readPart('exercise.js'),
      [`${folder}/exercise.css`]: readPart('exercise.css'),
      ...Object.assign({}, ...libraries.map((made) => made.files)),
    };
    // Without a fixed mtime the archive would carry the time of building, and the address made
    // from its hash would change with each start.
    content = zipSync(
      Object.fromEntries(Object.entries(files).map(([path, text]) => [path, strToU8(text)])),
      { mtime: '2026-01-01' },
    );
    packages.set(key, content);
  }

  return content;
}

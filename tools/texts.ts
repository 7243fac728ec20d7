import { globSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

import { config } from './config.ts';

export type Texts = Record<string, string>;

/** Where the texts of an area belong. Areas that aren't named here may stand in any one folder. */
const HOMES: [area: RegExp, folder: string][] = [
  [/^core\.login\./, 'src/login/'],
  [/^core\.(mainmenu|sitehome)\./, 'src/mainmenu/'],
  [/^core\.courses\./, 'src/mainmenu/courses/'],
  [/^core\.course\./, 'src/course/'],
  [/^core\.settings\./, 'src/settings/'],
  [/^core\.user\./, 'src/users/'],
  [/^addon\.(messages|notifications)\./, 'src/messaging/'],
  [/^addon\.calendar\./, 'src/calendar/'],
  [/^addon\.(mod|qtype)_/, 'src/activities/'],
  [/^addon\.block_/, 'src/blocks/'],
];

/** The app itself is written in these. Other languages may lack texts. */
export const OWN_LANGUAGES = ['en', 'id'];

/**
 * Gathers the texts that the folders keep beside their code, by language. What a language lacks comes in the default one, else
 * in English. `problems` says what is wrong with them.
 */
export function collectTexts(): { texts: Record<string, Texts>; problems: string[] } {
  const usual = config.default_lang;
  const offered = [...new Set([...Object.keys(config.languages), usual])];
  const own = OWN_LANGUAGES.filter((code) => code === 'en' || offered.includes(code));
  const problems: string[] = [];
  const texts = collectOwnTexts(own, problems);

  for (const [key, file] of namesOfActivities()) {
    if (!(key in texts.en)) {
      problems.push(`${key} is missing: what people call the activities of ${file}`);
    }
  }
  for (const code of offered.filter((code) => !own.includes(code))) {
    texts[code] = collectTranslation(code, texts.en, problems);
  }
  for (const code of Object.keys(texts)) {
    texts[code] = { ...texts.en, ...texts[usual], ...texts[code] };
  }

  return { texts, problems };
}

/** Each text stands in one folder, in all languages of the app itself. */
function collectOwnTexts(languages: string[], problems: string[]): Record<string, Texts> {
  const texts: Record<string, Texts> = Object.fromEntries(languages.map((code) => [code, {}]));
  const folderOf = new Map<string, string>();

  for (const folder of new Set(globSync('src/**/lang/{en,id}.json').map(dirname).sort())) {
    const ofFolder = languages.map((code) => readTexts(`${folder}/${code}.json`, problems));

    for (const key of new Set(ofFolder.flatMap((some) => Object.keys(some)))) {
      const home = HOMES.find(([area]) => area.test(key))?.[1];
      if (home && !folder.startsWith(home)) {
        problems.push(`${key} stands in ${folder}, but belongs in ${home}`);
      }
      if (folderOf.has(key)) {
        problems.push(`${key} is defined twice: in ${folderOf.get(key)} and in ${folder}`);
      }
      folderOf.set(key, folder);

      languages.forEach((code, index) => {
        if (key in ofFolder[index]) {
          texts[code][key] = ofFolder[index][key];
        } else {
          problems.push(`${key} is missing in ${folder}/${code}.json`);
        }
      });
      const known = ofFolder.filter((some) => key in some);
      if (new Set(known.map((some) => placeholdersOf(some[key]))).size > 1) {
        problems.push(`${key} in ${folder} has other placeholders in one language than in another`);
      }
    }
  }

  return texts;
}

/** The texts of another language. They may stand in any of the folders, all in one or each beside the English one. */
function collectTranslation(code: string, english: Texts, problems: string[]): Texts {
  const texts: Texts = {};
  for (const file of globSync(`src/**/lang/${code}.json`).sort()) {
    for (const [key, text] of Object.entries(readTexts(file, problems))) {
      if (!(key in english)) {
        problems.push(`${file}: the app has no text "${key}". Take it out, or mend its name`);
      } else if (key in texts) {
        problems.push(`${file}: "${key}" also stands in another ${code}.json. Take one out`);
      } else if (text && placeholdersOf(text) !== placeholdersOf(english[key])) {
        problems.push(`${file}: "${key}" needs the same {{…}} as in English: "${english[key]}"`);
      } else if (text) {
        // An empty one still waits for its translation.
        texts[key] = text;
      }
    }
  }

  return texts;
}

/** The keys of the names that types of activities go by, each with the file that makes the type known. */
function namesOfActivities(): [key: string, file: string][] {
  return globSync('src/activities/*/*.module.ts').flatMap((file) => {
    const types = readFileSync(file, 'utf8').matchAll(/\bprovideActivity\(\{\s*modName: '(\w+)'/g);

    return [...types].map(([, modName]): [string, string] => [`core.mod_${modName}`, file]);
  });
}

/** Writes one file of texts for each language, as the app loads them. */
export function writeTexts(texts: Record<string, Texts>, folder: string): void {
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true });
  for (const [code, ofLanguage] of Object.entries(texts)) {
    writeFileSync(`${folder}/${code}.json`, JSON.stringify(ofLanguage));
  }
}

function readTexts(file: string, problems: string[]): Texts {
  let json: string;
  try {
    json = readFileSync(file, 'utf8');
  } catch {
    return {};
  }

  // JSON.parse keeps the last of two equal keys without a word.
  const keys = [...json.matchAll(/^\s*"([^"]+)"\s*:/gm)].map(([, key]) => key);
  for (const key of new Set(keys.filter((key, index) => keys.indexOf(key) !== index))) {
    problems.push(`${key} is defined twice in ${file}`);
  }
  try {
    return JSON.parse(json);
  } catch (error) {
    problems.push(`${file}: ${(error as Error).message}`);
    return {};
  }
}

function placeholdersOf(text: string): string {
  return [...new Set(text.match(/\{\{.*?\}\}/g))].sort().join();
}

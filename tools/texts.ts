import { existsSync, globSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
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

/**
 * Gathers the texts that the folders keep beside their code, by language. `problems` says what is wrong with them. The app is
 * written in English and the default language. Others may lack texts: those come in the default one.
 */
export function collectTexts(): { texts: Record<string, Texts>; problems: string[] } {
  const { languages: names, default_lang: usual } = config;
  const complete = [usual, 'en'];
  const languages = [...new Set([...Object.keys(names), ...complete])];
  const texts: Record<string, Texts> = Object.fromEntries(languages.map((code) => [code, {}]));
  const problems = languages.flatMap(problemOfDates);
  const fileOf = new Map<string, string>();

  for (const folder of new Set(globSync('src/**/lang/*.json').map(dirname).sort())) {
    const ofFolder = languages.map((code) => readTexts(`${folder}/${code}.json`, problems));
    const keys = new Set(ofFolder.flatMap((some) => Object.keys(some)));

    for (const key of keys) {
      const home = HOMES.find(([area]) => area.test(key))?.[1];
      if (home && !folder.startsWith(home)) {
        problems.push(`${key} stands in ${folder}, but belongs in ${home}`);
      }
      if (fileOf.has(key)) {
        problems.push(`${key} is defined twice: in ${fileOf.get(key)} and in ${folder}`);
      }
      fileOf.set(key, folder);

      languages.forEach((code, index) => {
        const text = ofFolder[index][key];
        if (text !== undefined) {
          texts[code][key] = text;
        } else if (complete.includes(code)) {
          problems.push(`${key} is missing in ${folder}/${code}.json`);
        }
      });
      const known = ofFolder.filter((some) => key in some);
      if (new Set(known.map((some) => placeholdersOf(some[key]))).size > 1) {
        problems.push(`${key} in ${folder} has other placeholders in one language than in another`);
      }
    }
  }

  for (const [key, file] of namesOfActivities()) {
    if (!fileOf.has(key)) {
      problems.push(`${key} is missing: what people call the activities of ${file}`);
    }
  }

  languages.forEach((code) => (texts[code] = { ...texts[usual], ...texts[code] }));

  return { texts, problems };
}

/** Without its own, dates would be in another language. The library brings those of many, and always the English ones. */
function problemOfDates(code: string): string[] {
  const home = 'src/services/time/dayjs.ts';
  const dates = `dayjs/locale/${code}`;
  const isMissing =
    code !== 'en' &&
    existsSync(`node_modules/${dates}.js`) &&
    !readFileSync(home, 'utf8').includes(`'${dates}'`);

  return isMissing ? [`Dates aren't in "${code}" yet: ${home} has to import '${dates}'`] : [];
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

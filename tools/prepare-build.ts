import { existsSync } from 'node:fs';

import { writeEnvironment } from './config.ts';
import { namedIcons } from './icons.ts';
import { writeLicenses } from './licenses.ts';
import { collectTexts, writeTexts } from './texts.ts';

const GENERATED = '.generated/assets';

/** Makes the files that both `ng serve` and `ng build` take from `.generated`. Answers what is wrong with the sources. */
export function prepareBuild(): string[] {
  const { texts, problems } = collectTexts();
  writeTexts(texts, `${GENERATED}/lang`);
  writeLicenses(`${GENERATED}/licenses`);
  if (!existsSync(`${GENERATED}/env.json`)) {
    writeEnvironment(`${GENERATED}/env.json`, 'development');
  }

  return [...problems, ...namedIcons().problems];
}

if (import.meta.main) {
  const problems = prepareBuild();
  problems.forEach((problem) => console.error(problem));
  process.exitCode = problems.length ? 1 : 0;
}

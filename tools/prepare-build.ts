/*
 * Fills `.generated` step by step and collects problems on the way instead of stopping at them, so
 * the files are written even when the sources have faults. Other code can import `prepareBuild`
 * and handle its answer; run directly, the module prints the problems and fails.
 */
import { existsSync } from 'node:fs';

import { writeEnvironment } from './config.ts';
import { findConfigProblems } from './config-problems.ts';
import { writeDateLanguages } from './dates.ts';
import { namedIcons, writeIconSet } from './icons.ts';
import { writeLicenses } from './licenses.ts';
import { writeRunTimes } from './run-times.ts';
import { collectTexts, writeTexts } from './texts.ts';

const GENERATED = '.generated/assets';
/** "@dates" in tsconfig.json. */
const DATES = '.generated/dates.ts';

/** Makes the files that both `ng serve` and `ng build` take from `.generated`. Answers what is wrong with the sources. */
export async function prepareBuild(): Promise<string[]> {
  const { texts, problems } = collectTexts();
  writeTexts(texts, `${GENERATED}/lang`);
  writeDateLanguages(DATES);
  writeLicenses(`${GENERATED}/licenses`);
  await writeRunTimes(`${GENERATED}/run-times`);
  const icons = namedIcons();
  writeIconSet(`${GENERATED}/icon-set.json`, icons.pictures);
  // An `env.json` that is there already stays as it is; development is only the fallback.
  if (!existsSync(`${GENERATED}/env.json`)) {
    writeEnvironment(`${GENERATED}/env.json`, 'development');
  }

  return [...findConfigProblems(), ...problems, ...icons.problems];
}

if (import.meta.main) {
  const problems = await prepareBuild();
  problems.forEach((problem) => console.error(problem));
  // Setting the code, rather than calling `exit()`, lets pending output finish.
  process.exitCode = problems.length ? 1 : 0;
}

import { globSync } from 'node:fs';
import { basename, dirname } from 'node:path';

import { rolldown } from 'rolldown';

/**
 * What features run beside the contents of packages, on their origin: of `<feature>/run-time/run.ts` this makes the script
 * `<feature>.js`.
 */
export async function writeRunTimes(folder: string): Promise<void> {
  for (const input of globSync('src/**/run-time/run.ts')) {
    const bundle = await rolldown({ input });
    const file = `${folder}/${basename(dirname(dirname(input)))}.js`;
    await bundle.write({ file, format: 'iife', minify: true });
  }
}

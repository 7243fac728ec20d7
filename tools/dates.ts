import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

import { config } from './config.ts';

/** Writes a script that gives the date library all languages of the app that it knows; English is always there. */
export function writeDateLanguages(file: string): void {
  const codes = [...Object.keys(config.languages), config.default_lang];
  const imports = codes.flatMap((code) => {
    // "de-de" has the dates of "de".
    const known = [code, code.split('-')[0]].find((name) =>
      existsSync(`node_modules/dayjs/locale/${name}.js`),
    );

    return known && known !== 'en' ? [`import 'dayjs/locale/${known}';\n`] : [];
  });

  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, [...new Set(imports), 'export {};\n'].join(''));
}

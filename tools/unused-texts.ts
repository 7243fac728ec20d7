import { globSync, readFileSync } from 'node:fs';

import type { Texts } from './texts.ts';

/** An area's texts that nothing shows. Common ones ("core.save") may wait for their first use. */
export function unusedTexts(texts: Texts): string[] {
  const used = new Set<string>();
  const beginnings: string[] = [];

  for (const file of globSync('src/**/*.{ts,html}')) {
    const source = readFileSync(file, 'utf8');
    // What follows the key tells whether the rest of it is put together when the app runs.
    for (const [, key, more] of source.matchAll(
      /\b((?:core|addon|zelmar)\.[\w.:-]*)(\$\{|['"`]\s*\+)?/g,
    )) {
      if (more || key.endsWith('.')) {
        beginnings.push(key);
      } else {
        used.add(key);
      }
    }
  }

  return Object.keys(texts).filter(
    (key) =>
      key.split('.').length > 2 &&
      !used.has(key) &&
      !beginnings.some((beginning) => beginning.split('.').length > 2 && key.startsWith(beginning)),
  );
}

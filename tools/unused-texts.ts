import { globSync, readFileSync } from 'node:fs';

import type { Texts } from './texts.ts';

/** An area's texts that nothing shows. Common ones ("core.save") may wait for their first use. */
export function unusedTexts(texts: Texts): string[] {
  const named = new Set(
    globSync('src/**/*.{ts,html}').flatMap(
      (file) =>
        readFileSync(file, 'utf8').match(
          /\b(?:core|addon|zelmar)\.(?:[\w.:-]|\$\{[^}]*\})*(?:['"]\s*\+)?/g,
        ) ?? [],
    ),
  );
  // Some keys are put together when the app runs: `core.grades.${name}`, or 'core.grades.' + name.
  const patterns = [...named]
    .filter((key) => /\$|\+$|\.$/.test(key) && !/^\w+\.(\$\{[^}]*\})?$/.test(key))
    .map((key) => key.replaceAll('.', '\\.').replace(/\$\{[^}]*\}|['"]\s*\+$|\.$/g, '.+'))
    .map((pattern) => new RegExp(`^${pattern}$`));

  return Object.keys(texts).filter(
    (key) =>
      key.split('.').length > 2 &&
      !named.has(key) &&
      !patterns.some((pattern) => pattern.test(key)),
  );
}

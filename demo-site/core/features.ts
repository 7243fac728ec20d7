import { globSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Feature } from '../feature.ts';

/** Every folder with an `index.ts` is a feature. */
export async function loadFeatures(): Promise<Feature[]> {
  const files = globSync(join(import.meta.dirname, '../*/index.ts')).sort();
  const modules = files.map((file) => import(pathToFileURL(file).href));
  return (await Promise.all(modules)).map((module) => module.default);
}

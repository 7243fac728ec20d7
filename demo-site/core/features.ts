import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Feature } from '../feature.ts';

/** Every file in `features/` is a feature. */
export async function loadFeatures(): Promise<Feature[]> {
  const folder = join(import.meta.dirname, '../features');
  const files = (await readdir(folder)).filter(
    (name) => name.endsWith('.ts') && !name.endsWith('.spec.ts'),
  );
  const modules = files.sort().map((name) => import(pathToFileURL(join(folder, name)).href));
  return (await Promise.all(modules)).map((module) => module.default);
}

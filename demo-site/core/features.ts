import { globSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Feature } from '../feature.ts';

/** Every folder with an `index.ts` is a feature, and so is every plug-in. */
export async function loadFeatures(): Promise<Feature[]> {
  // Plug-ins bring types of activities, which other features list when they are loaded.
  const plugins = await load('../siteplugins/*.plugin.ts');
  return [...(await load('../*/index.ts')), ...plugins];
}

async function load(pattern: string): Promise<Feature[]> {
  const files = globSync(join(import.meta.dirname, pattern)).sort();
  const modules = files.map((file) => import(pathToFileURL(file).href));
  return (await Promise.all(modules)).map((module) => module.default);
}

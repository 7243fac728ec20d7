import { readFileSync, writeFileSync } from 'node:fs';

import { Script } from './script-parts.ts';
import {
  firstScreenFiles,
  type Output,
  pluginFiles,
  readOutputs,
  sourceOf,
  withImports,
  writeOutputs,
} from './size.ts';

/**
 * Markup of site plug-ins may use much of the framework that the app itself doesn't. Each of the framework's packages is one
 * source file, which the build never cuts, so that the first screen would carry all of that. This moves what only plug-ins
 * use into files of their own.
 */
export function splitFramework(folder: string): void {
  const outputs = readOutputs(folder);
  const ofPlugins = new Set(pluginFiles(folder));
  const scripts = new Map(
    Object.keys(outputs)
      .filter((file) => file.endsWith('.js'))
      .map((file) => [file, readFileSync(`${folder}/${file}`, 'utf8')]),
  );
  const write = (file: string, code: string) => {
    scripts.set(file, code);
    writeFileSync(`${folder}/${file}`, code);
  };
  const depthOf = (file: string) => withImports(outputs, (other) => other === file).length;
  const packages = firstScreenFiles(folder)
    .filter((file) => sourceOf(outputs[file]).includes('/@angular/') && !outputs[file].entryPoint)
    // What has left one package may be all that used something in the next.
    .toSorted((a, b) => depthOf(b) - depthOf(a));

  for (const file of packages) {
    const users = [...scripts.keys()].filter((user) => isImporting(outputs[user], file));
    const pluginUsers = users.filter((user) => ofPlugins.has(user));
    const namesUsedBy = (files: string[]) =>
      files.flatMap((user) => importedNames(scripts.get(user)!, file));
    const { kept, moved } = new Script(file, scripts.get(file)!).split(
      namesUsedBy(users.filter((user) => !ofPlugins.has(user))),
      namesUsedBy(pluginUsers),
    );
    if (!moved) {
      continue;
    }

    const rest = file.replace('.js', '-rest.js');
    write(file, kept);
    write(rest, moved);
    ofPlugins.add(rest);
    outputs[rest] = { inputs: {}, imports: [...outputs[file].imports, importOf(file)] };
    for (const user of pluginUsers) {
      write(user, scripts.get(user)!.replaceAll(`./${file}`, `./${rest}`));
      outputs[user].imports.push(importOf(rest));
    }
  }
  writeOutputs(folder, outputs);
}

const importOf = (path: string) => ({ path, kind: 'import-statement' });

const isImporting = ({ imports }: Output, file: string) =>
  imports.some(({ path }) => path === file);

/** The names that a built script takes from another one. */
function importedNames(code: string, file: string): string[] {
  return [...code.matchAll(/\b(?:import|export)\s*([^;"]*?)\s*from\s*"\.\/([^"]+)"/g)]
    .filter(([, , from]) => from === file)
    .flatMap(([, names]) => {
      if (!names.startsWith('{')) {
        throw new Error(`All of ${file} is imported at once, so that none of it can be left out.`);
      }
      return names.slice(1, -1).split(',');
    })
    .map((name) => name.trim().split(' ')[0]);
}

import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename } from 'node:path';

import { rolldown } from 'rolldown';

import { filesByScreen, readOutputs, sourceOf, writeOutputs } from './size.ts';

/** Files of their own on the first screen, so that browsers read them side by side. */
const LIBRARIES = ['/@angular/core/', '/@angular/', '/@ionic/core/'];

/**
 * The build cuts the scripts of a screen into dozens of small files, since other screens share parts of them. For the
 * screens with which people begin, this makes one file of these again, which arrives sooner and weighs less than they do
 * together.
 */
export async function joinScreens(folder: string): Promise<void> {
  const page = readFileSync(`${folder}/index.html`, 'utf8');
  const oldMain = page.match(/main-[\w-]+\.js/)![0];
  const outputs = readOutputs(folder);
  const screens = [...filesByScreen(folder)];
  const firstScreen = screens[0][1];

  const bundle = await rolldown({
    input: oldMain,
    plugins: [
      {
        name: 'built-scripts',
        resolveId: (path) =>
          basename(path) in outputs ? basename(path) : { id: path, external: true },
        load: (file) => readFileSync(`${folder}/${file}`, 'utf8'),
      },
    ],
    preserveEntrySignatures: 'allow-extension',
    treeshake: false,
    // Pages that were loaded by themselves now come with the rest, as they should.
    checks: { ineffectiveDynamicImport: false },
  });
  const { output } = await bundle.generate({
    entryFileNames: 'main-[hash].js',
    chunkFileNames: 'chunk-[hash].js',
    minify: { mangle: true, compress: false },
    codeSplitting: {
      groups: [
        // What starts the rest stays small.
        { name: 'main', tags: ['$initial'], priority: 5 },
        ...LIBRARIES.map((library, index) => ({
          name: `library-${index}`,
          test: (file: string) =>
            firstScreen.includes(file) && sourceOf(outputs[file]).includes(library),
          priority: 4 - index,
        })),
        ...screens.map(([name, files]) => ({
          name,
          test: (file: string) => files.includes(file),
          priority: 1,
        })),
      ],
    },
  });
  const scripts = output
    .filter((file) => file.type === 'chunk')
    // The bundler may add a part of its own.
    .map((script) => ({ ...script, parts: script.moduleIds.filter((file) => file in outputs) }));

  const main = scripts.find(({ isEntry }) => isEntry)!.fileName;
  writeFileSync(`${folder}/index.html`, page.replaceAll(oldMain, main));
  for (const { fileName, code, parts, imports, dynamicImports } of scripts) {
    const old = parts.map((file) => outputs[file]);
    parts.forEach((file) => {
      rmSync(`${folder}/${file}`);
      delete outputs[file];
    });
    writeFileSync(`${folder}/${fileName}`, code);
    outputs[fileName] = {
      entryPoint: old.map(({ entryPoint }) => entryPoint).find(Boolean),
      inputs: Object.assign({}, ...old.map(({ inputs }) => inputs)),
      imports: [
        ...imports.map((path) => ({ path, kind: 'import-statement' })),
        ...dynamicImports.map((path) => ({ path, kind: 'dynamic-import' })),
      ],
    };
  }
  writeOutputs(folder, outputs);
}

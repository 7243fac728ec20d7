/*
 * Compares sources as text, without running them: the name of each async function exported by a
 * `for-plugins.ts` has to occur in the compile files.
 */
import assert from 'node:assert/strict';
import { globSync, readFileSync } from 'node:fs';
import { test } from 'node:test';

test('site plug-ins get all that folders list for them', () => {
  const read = (pattern: string) =>
    globSync(pattern)
      .map((file) => readFileSync(file, 'utf8'))
      .join('');
  const lists = read('src/**/for-plugins.ts').match(/(?<=export async function )\w+/g)!;
  const offered = read('src/siteplugins/compile/{script-objects,markup-pieces}.ts');

  // Comparing with an empty list makes a failure show the missing names.
  assert.deepEqual(
    lists.filter((name) => !offered.includes(name)),
    [],
  );
});

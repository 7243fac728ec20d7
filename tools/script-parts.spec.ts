/*
 * Splits a small script, writes both halves to a temporary folder and imports them as real
 * modules, so that the links between them are tested too.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { pathToFileURL } from 'node:url';

import { Script } from './script-parts.ts';

test('what only later exports need leaves a script, and both halves still work as one', async (t) => {
  const { kept, moved } = new Script(
    'kept.mjs',
    `let count = 0, onlyLater = 10;
     var unused = (globalThis.wasRun = true);
     function raise() { return ++count }
     function shared() { return count }
     function first() { return shared() }
     class Later { value = raise() + shared() + onlyLater }
     export { first as a, Later as b };`,
  ).split(['a'], ['a', 'b']);
  assert.doesNotMatch(kept, /Later/);

  const folder = mkdtempSync(join(tmpdir(), 'script-parts-'));
  t.after(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'kept.mjs'), kept);
  writeFileSync(join(folder, 'moved.mjs'), moved!);
  const load = (file: string) => import(pathToFileURL(join(folder, file)).href);

  const { a } = await load('kept.mjs');
  // Nothing uses the variable `unused`, but its initial value has an effect, which must not get
  // lost.
  assert.ok('wasRun' in globalThis);
  const later = await load('moved.mjs');
  // `raise()` makes `count` 1, `shared()` reads that 1, and `onlyLater` adds 10: 12.
  assert.equal(new later.b().value, 12);
  // Also 1, which shows that both halves share one `count`.
  assert.equal(a(), 1);
  assert.equal(later.a, a);
});

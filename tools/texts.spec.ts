import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { after, test } from 'node:test';

const project = process.cwd();
const folder = mkdtempSync(join(tmpdir(), 'texts-'));
after(() => {
  process.chdir(project);
  rmSync(folder, { recursive: true });
});

test('what another language lacks comes in the default one', async () => {
  const write = (file: string, content: object) => {
    mkdirSync(dirname(join(folder, file)), { recursive: true });
    writeFileSync(join(folder, file), JSON.stringify(content));
  };
  write('config/env.json', { default_lang: 'id', languages: { id: 'Bahasa', de: 'Deutsch' } });
  write('src/a/lang/id.json', { 'test.back': 'Kembali', 'test.save': 'Simpan' });
  write('src/a/lang/en.json', { 'test.back': 'Back' });
  write('src/a/lang/de.json', { 'test.back': 'Zurück' });
  process.chdir(folder);
  const { collectTexts } = await import('./texts.ts');
  const { texts, problems } = collectTexts();

  assert.deepEqual(texts.de, { 'test.back': 'Zurück', 'test.save': 'Simpan' });
  // The app itself is written in English, too.
  assert.deepEqual(problems, ['test.save is missing in src/a/lang/en.json']);
});

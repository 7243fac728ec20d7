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

const write = (file: string, content: object) => {
  mkdirSync(dirname(join(folder, file)), { recursive: true });
  writeFileSync(join(folder, file), JSON.stringify(content));
};

test('a new language needs few texts, and what is wrong with them is told with its cure', async () => {
  write('config/env.json', {
    default_lang: 'id',
    languages: { id: 'Bahasa', de: 'Deutsch', pt_BR: 'Português' },
    customurlscheme: 'sma-1',
    notificoncolor: '#0e5a69',
  });
  write('src/a/lang/id.json', {
    'test.back': 'Kembali',
    'test.save': 'Simpan',
    'test.by': '{{$a}}',
  });
  write('src/a/lang/en.json', { 'test.back': 'Back', 'test.by': 'By {{$a}}' });
  write('src/b/lang/de.json', { 'test.back': 'Zurück', 'test.bak': 'Zurück', 'test.by': 'Von' });
  write('src/a/lang/fr.json', { 'test.back': 'Retour' });
  process.chdir(folder);
  const { collectTexts } = await import('./texts.ts');
  const { findConfigProblems } = await import('./config-problems.ts');
  const { texts, problems } = collectTexts();

  assert.deepEqual(texts.de, { 'test.back': 'Zurück', 'test.save': 'Simpan', 'test.by': '{{$a}}' });
  assert.deepEqual(problems, [
    // The app itself is written in English, too.
    'test.save is missing in src/a/lang/en.json',
    'src/b/lang/de.json: the app has no text "test.bak". Take it out, or mend its name',
    'src/b/lang/de.json: "test.by" needs the same {{…}} as in English: "By {{$a}}"',
  ]);
  assert.deepEqual(findConfigProblems(), [
    'config/env.json, "languages": "pt_BR" has to be a code such as "de" or "pt-br"',
    'config/env.json, "languages": "fr" is missing, which has texts in fr.json',
    'config/env.json, "customurlscheme": only small letters from a to z lead from browsers to the app',
  ]);
});

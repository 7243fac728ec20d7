import assert from 'node:assert/strict';
import { cpSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';

import { writeBranding } from './branding.ts';

const folder = mkdtempSync(join(tmpdir(), 'branding-'));
after(() => rmSync(folder, { recursive: true }));

test('a branded app has its own name, colour and logo before a line of its code runs', () => {
  const pages = ['src/index.html', 'public/open.html', 'public/sw.js'];
  const files = ['public/manifest.webmanifest', ...pages].map((file) => {
    const copy = join(folder, file.split('/')[1]);
    cpSync(file, copy);

    return copy;
  });
  cpSync('public/assets/img/logo.svg', join(folder, 'assets/img/logo.svg'));
  writeBranding(folder, {
    appname: 'SMA `Kita` & Co',
    customurlscheme: 'kita',
    default_lang: 'de',
    notificoncolor: '#123456',
  });

  const [manifest, ...texts] = files.map((file) => readFileSync(file, 'utf8'));
  const { name, short_name, protocol_handlers } = JSON.parse(manifest);
  assert.deepEqual([name, short_name], ['SMA `Kita` & Co', 'SMA `Kita` & Co']);
  assert.equal(protocol_handlers[0].protocol, 'web+kita');
  for (const text of texts) {
    assert.match(text, /<title>SMA &#96;Kita&#96; &#38; Co<\/title>/);
  }
  const [start, ways] = texts;
  assert.match(start, /"theme-color" content="#123456"[^]*<img src="data:image\/svg\+xml;base64,/);
  assert.match(ways, /"theme-color" content="#123456"/);
});

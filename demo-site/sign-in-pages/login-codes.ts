import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer';
import { Html, html } from '../core/html.ts';
import type { Page, Visit } from '../core/pages.ts';
import { issueSecret } from '../core/secrets.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import type { Call } from '../feature.ts';

/** The key of a code that was made for devices in another network. */
export const OTHER_NETWORK = 'other-network';
const LIFETIME = 600;

/** Codes that sign people in when they scan them with the app: one that works, and two that don't. */
export async function showLoginCodes({ site, user, now, say }: Visit & Call): Promise<Page> {
  const good = issueSecret(site, { kind: 'code', userid: user.id, expires: now + LIFETIME });
  const codes: [Text, string][] = [
    [{ en: 'Your login code', id: 'Kode masuk Anda' }, good],
    [{ en: 'An expired code', id: 'Kode yang sudah kedaluwarsa' }, 'expired'],
    [{ en: 'A code for another network', id: 'Kode untuk jaringan lain' }, OTHER_NETWORK],
  ];
  const shown = await Promise.all(
    codes.map(async ([name, key]) => {
      const text = `${site.settings.appSchemes[0]}://${site.url}?qrlogin=${key}&userid=${user.id}`;
      return html`<h2>${say(name)}</h2>
        <a href="${appAddress(site, text)}" aria-label="${say(name)}">${await drawCode(text)}</a>`;
    }),
  );

  return { title: { en: 'Sign in with a code', id: 'Masuk dengan kode' }, body: html`${shown}` };
}

/** An address of the app's own scheme, as this browser can open it. */
export function appAddress(site: DemoSite, address: string): string {
  const { appUrl } = site.settings;
  return appUrl ? `${new URL('open.html', appUrl)}#${address}` : address;
}

async function drawCode(text: string): Promise<Html> {
  const writer = fileURLToPath(import.meta.resolve('zxing-wasm/writer/zxing_writer.wasm'));
  const wasmBinary = new Uint8Array(readFileSync(writer)).buffer;
  prepareZXingModule({ overrides: { wasmBinary } });
  const { svg } = await writeBarcode(text, { format: 'QRCode', scale: 4 });
  return new Html(svg.slice(svg.indexOf('<svg')));
}

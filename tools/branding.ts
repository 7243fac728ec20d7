import { readFileSync, writeFileSync } from 'node:fs';

import type { CoreAppConfig } from '../src/services/constants.ts';

/** Gives the name of a branding to what browsers read without the app: its pages, and what stands on home screens. */
export function writeBranding(
  folder: string,
  { appname, customurlscheme }: Pick<CoreAppConfig, 'appname' | 'customurlscheme'>,
): void {
  change(`${folder}/manifest.webmanifest`, (text) => {
    const manifest = JSON.parse(text);
    const [handler] = manifest.protocol_handlers;

    return JSON.stringify({
      ...manifest,
      name: appname,
      short_name: appname,
      protocol_handlers: [{ ...handler, protocol: `web+${customurlscheme}` }],
    });
  });

  // One of the pages is a text in a script.
  const title = appname.replace(/[^\p{L}\p{N} ]/gu, (sign) => `&#${sign.codePointAt(0)};`);
  for (const file of ['index.html', 'open.html', 'sw.js']) {
    change(`${folder}/${file}`, (text) =>
      text.replace(/<title>.*<\/title>/, `<title>${title}</title>`),
    );
  }
}

function change(file: string, edit: (text: string) => string): void {
  writeFileSync(file, edit(readFileSync(file, 'utf8')));
}

import { readFileSync, writeFileSync } from 'node:fs';

import type { CoreAppConfig } from '../src/services/constants.ts';

type Branding = Pick<
  CoreAppConfig,
  'appname' | 'customurlscheme' | 'default_lang' | 'description' | 'notificoncolor'
>;

const LOGO = 'assets/img/logo.svg';

/**
 * Gives the name, the colour and the logo of a branding to what browsers read without the app: its pages, and what stands on
 * home screens.
 */
export function writeBranding(folder: string, branding: Branding): void {
  const { appname, customurlscheme, default_lang, description, notificoncolor } = branding;

  change(`${folder}/manifest.webmanifest`, (text) => {
    const manifest = JSON.parse(text);
    const [handler] = manifest.protocol_handlers;

    return JSON.stringify({
      ...manifest,
      name: appname,
      short_name: appname,
      description,
      lang: default_lang,
      theme_color: notificoncolor,
      protocol_handlers: [{ ...handler, protocol: `web+${customurlscheme}` }],
    });
  });

  // One of the pages is a text in a script.
  const title = appname.replace(/[^\p{L}\p{N} ]/gu, (sign) => `&#${sign.codePointAt(0)};`);
  for (const file of ['index.html', 'open.html', 'sw.js']) {
    change(`${folder}/${file}`, (text) =>
      text
        .replace(/<title>.*<\/title>/, `<title>${title}</title>`)
        .replace(/(name="theme-color" content=")[^"]*/, `$1${notificoncolor}`),
    );
  }

  // The first thing that people see waits for no other file.
  const logo = readFileSync(`${folder}/${LOGO}`, 'base64');
  change(`${folder}/index.html`, (text) =>
    text.replace(`src="${LOGO}"`, `src="data:image/svg+xml;base64,${logo}"`),
  );
}

function change(file: string, edit: (text: string) => string): void {
  writeFileSync(file, edit(readFileSync(file, 'utf8')));
}

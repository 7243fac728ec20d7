import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

import { run } from './run-command.ts';

const NAMES = [
  'chromium-headless-shell',
  'chrome-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
];
const ELSEWHERE = ['/Applications/Google Chrome.app/Contents/MacOS/Google Chrome'];

/** The browser for tests: the one that CHROME_BIN names, else the first that this machine has. */
export function findChromium(): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter);

  return [
    process.env.CHROME_BIN ?? '',
    ...NAMES.flatMap((name) => folders.map((folder) => join(folder, name))),
    ...ELSEWHERE,
  ].find((file) => file && existsSync(file));
}

/** Installs the browser where that can be done without a question. Answers what people can do otherwise. */
export async function installChromium(): Promise<string | undefined> {
  const isAdministrator = process.getuid?.() === 0;
  const apt = isAdministrator ? ['apt-get'] : ['sudo', '-n', 'apt-get'];
  const install = (name: string) =>
    run(apt[0], [...apt.slice(1), 'install', '-y', '--no-install-recommends', name], {
      DEBIAN_FRONTEND: 'noninteractive',
    });

  console.log('Installing Chromium for the browser tests.');
  await run(apt[0], [...apt.slice(1), 'update']);
  for (const name of ['chromium-headless-shell', 'chromium']) {
    if ((await install(name)).ok && findChromium()) {
      return undefined;
    }
  }

  return 'The browser tests need Chromium, which could not be installed here. Install Chromium or Chrome, or name it in CHROME_BIN.';
}

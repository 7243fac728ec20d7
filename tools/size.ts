import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { gzipSync } from 'node:zlib';

/** The most that the scripts and styles of the first screen may weigh, compressed. */
const LIMIT = 300_000;

/** What the first screen loads on its way, beside the files that the page itself names. */
const FIRST_SCREEN = [
  'src/app/framework.ts',
  'src/login/login-lazy.module.ts',
  'src/login/pages/credentials/credentials-page.ts',
];

/** The kit's outlet waits for this gesture before it shows its first page. */
const SWIPE_GESTURE = 'goback-swipe';

/** What comes next for people who are signed in: the main menu, then what its first tab shows. */
const NEXT_SCREENS = {
  'main-menu': [
    'src/app/core-features.module.ts',
    'src/mainmenu/home/home-lazy.module.ts',
    'src/mainmenu/mainmenu-lazy.module.ts',
  ],
  dashboard: ['src/blocks/myoverview/myoverview.ts', 'src/mainmenu/dashboard/dashboard-page.ts'],
};

/** A built file: the sources that it holds, and the files that it loads. */
export interface Output {
  /** The source whose `import()` loads it, if there is one. */
  entryPoint?: string;
  inputs: Record<string, { bytesInOutput: number }>;
  imports: { path: string; kind: string }[];
}

/** The scripts and styles of the first screen of a built app. */
export function firstScreenFiles(folder: string): string[] {
  const page = readFileSync(`${folder}/index.html`, 'utf8');

  return withImports(
    readOutputs(folder),
    (file, { entryPoint = '' }) =>
      page.includes(`"${file}"`) ||
      FIRST_SCREEN.includes(entryPoint) ||
      (entryPoint.includes('/@ionic/') &&
        readFileSync(`${folder}/${file}`, 'utf8').includes(SWIPE_GESTURE)),
  );
}

/** The files of the first screens by the names of these screens. Each has what those before it don't have. */
export function filesByScreen(folder: string): Map<string, string[]> {
  const outputs = readOutputs(folder);
  const screens = new Map([['first-screen', firstScreenFiles(folder)]]);
  for (const [name, sources] of Object.entries(NEXT_SCREENS)) {
    const known = [...screens.values()].flat();
    const files = withImports(outputs, (_, { entryPoint = '' }) => sources.includes(entryPoint));
    screens.set(
      name,
      files.filter((file) => !known.includes(file)),
    );
  }

  return screens;
}

/** The wanted files, with all that they import at once. */
function withImports(
  outputs: Record<string, Output>,
  isWanted: (file: string, output: Output) => boolean,
): string[] {
  const files = new Set(Object.keys(outputs).filter((file) => isWanted(file, outputs[file])));
  for (const file of files) {
    // What is added here is visited too.
    outputs[file]?.imports
      .filter(({ path, kind }) => kind === 'import-statement' && path in outputs)
      .forEach(({ path }) => files.add(path));
  }

  return [...files];
}

/** Weighs the first screen of a built app. */
export function checkSize(folder: string): { ok: boolean; report: string } {
  const weigh = (names: Iterable<string>) =>
    [...names].reduce((sum, file) => sum + gzipSync(readFileSync(`${folder}/${file}`)).length, 0);
  const total = weigh(firstScreenFiles(folder));
  const engine = weigh(globSync(['worker-*.js', 'assets/sqlite/*'], { cwd: folder }));
  const all = weigh(globSync('*.{js,css}', { cwd: folder }));
  const row = (name: string, bytes: number, remark = '') =>
    `  ${name.padEnd(18)}${String(Math.round(bytes / 1000)).padStart(6)} kB  ${remark}`;

  return {
    ok: total <= LIMIT,
    report: [
      'Size, compressed:',
      row('first screen', total, `scripts and styles; at most ${LIMIT / 1000} kB`),
      row('database engine', engine, 'loads beside the first screen'),
      row('all screens', all, 'scripts and styles, loaded when needed and kept for work offline'),
    ].join('\n'),
  };
}

/** The build leaves its statistics beside the app. */
export function readOutputs(folder: string): Record<string, Output> {
  return JSON.parse(readFileSync(`${folder}/../browser-stats.json`, 'utf8')).outputs;
}

export function writeOutputs(folder: string, outputs: Record<string, Output>): void {
  writeFileSync(`${folder}/../browser-stats.json`, JSON.stringify({ outputs }));
}

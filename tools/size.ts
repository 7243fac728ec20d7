import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { gzipSync } from 'node:zlib';

/** The most that the scripts and styles of a screen may weigh, compressed, beside what the screens before it have. */
const LIMITS: Record<string, number> = {
  'first-screen': 300_000,
  // The handlers of all features are in here.
  'main-menu': 90_000,
  dashboard: 120_000,
};

/** What the first screen loads on its way, beside the files that the page itself names. */
const FIRST_SCREEN = [
  'src/app/framework.ts',
  'src/login/login-lazy.module.ts',
  'src/login/pages/credentials/credentials-lazy.module.ts',
];

/** People without an account may begin here, too. */
const SITE_PAGE = 'src/login/pages/site/site-page.ts';

/** By these words one knows what the kit itself loads at its start: the gesture that its outlet waits for, and its eye on the keyboard. */
const KIT_PARTS = ['goback-swipe', 'visualViewport.onresize'];

/** What comes next for people who are signed in: the main menu, then what its first tab shows. */
const NEXT_SCREENS = {
  'main-menu': [
    'src/app/core-features.module.ts',
    'src/mainmenu/home/home-lazy.module.ts',
    'src/mainmenu/mainmenu-lazy.module.ts',
  ],
  dashboard: [
    'src/blocks/myoverview/myoverview.ts',
    'src/blocks/recentlyaccesseditems/items-block.ts',
    'src/blocks/timeline/timeline-block.ts',
    'src/mainmenu/dashboard/dashboard-page.ts',
  ],
};

/** All that everybody loads of site plug-ins: their routes, and what looks whether a site has any. */
const PLUGIN_DOOR = /^src\/siteplugins\/(siteplugins\.module|init|constants)\.ts$/;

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
      (entryPoint.includes('/@ionic/') && isKitPart(readFileSync(entryPoint, 'utf8'))),
  );
}

const isKitPart = (script: string) => KIT_PARTS.some((words) => script.includes(words));

/** The files of the first screens by the names of these screens. Each has what those before it don't have. */
export function filesByScreen(folder: string): Map<string, string[]> {
  const outputs = readOutputs(folder);
  const filesOf = (sources: string[]) =>
    withImports(outputs, (_, { entryPoint = '' }) => sources.includes(entryPoint));
  // What both need belongs to the first screen. Else the page for the site would wait for the whole menu.
  const menu = filesOf(NEXT_SCREENS['main-menu']);
  const shared = filesOf([SITE_PAGE]).filter((file) => menu.includes(file));
  const screens = new Map([
    ['first-screen', [...new Set([...firstScreenFiles(folder), ...shared])]],
  ]);
  for (const [name, sources] of Object.entries(NEXT_SCREENS)) {
    const known = [...screens.values()].flat();
    const files = filesOf(sources);
    screens.set(
      name,
      files.filter((file) => !known.includes(file)),
    );
  }

  return screens;
}

/** The scripts to which only the plug-ins of a site lead. */
export function pluginFiles(folder: string): string[] {
  const outputs = readOutputs(folder);
  const others = new Set(firstScreenFiles(folder));
  for (const file of others) {
    // What is added here is visited too.
    outputs[file].imports
      .filter(({ path }) => path in outputs)
      .filter(({ path, kind }) => kind === 'import-statement' || !isPluginEntry(outputs[path]))
      .forEach(({ path }) => others.add(path));
  }

  return Object.keys(outputs).filter((file) => file.startsWith('chunk-') && !others.has(file));
}

const isPluginEntry = ({ entryPoint = '' }: Output) => entryPoint.startsWith('src/siteplugins/');

/** What people of sites without plug-ins would load of them. */
function findPluginLeaks(folder: string): string[] {
  const own = pluginFiles(folder);

  return Object.entries(readOutputs(folder))
    .filter(([file]) => file.startsWith('chunk-') && !own.includes(file))
    .flatMap(([, { inputs }]) => Object.entries(inputs))
    .filter(([source, { bytesInOutput }]) => bytesInOutput && !PLUGIN_DOOR.test(source))
    .filter(([source]) => /^src\/siteplugins\/|\/@angular\/compiler\//.test(source))
    .map(([source]) => `${source} is loaded also where a site has no plug-ins.`);
}

/** The wanted files, with all that they import at once. */
export function withImports(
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

/** Weighs the screens with which people begin, in a built app. */
export function checkSize(folder: string): { problems: string[]; report: string } {
  const weigh = (names: Iterable<string>) =>
    [...names].reduce((sum, file) => sum + gzipSync(readFileSync(`${folder}/${file}`)).length, 0);
  const screens = [...filesByScreen(folder)].map(([name, files]) => ({
    name: name.replace('-', ' '),
    files,
    size: weigh(files),
    limit: LIMITS[name],
  }));
  const engine = weigh(globSync(['worker-*.js', 'assets/sqlite/*'], { cwd: folder }));
  const plugins = weigh(pluginFiles(folder));
  const all = weigh(globSync('*.{js,css}', { cwd: folder }));
  const row = (name: string, bytes: number, remark = '') =>
    `  ${name.padEnd(18)}${String(Math.round(bytes / 1000)).padStart(6)} kB  ${remark}`;

  return {
    problems: screens
      .filter(({ size, limit }) => size > limit)
      .map(
        ({ name, files }) =>
          `The ${name} has become too heavy. Load what it does not need on first use, with import(). ` +
          `Most of it:\n${heaviestFolders(readOutputs(folder), files).join('\n')}`,
      )
      .concat(findPluginLeaks(folder)),
    report: [
      'Size, compressed:',
      ...screens.map(({ name, size, limit }, index) =>
        row(
          name,
          size,
          `${index ? 'beside that' : 'scripts and styles'}; at most ${limit / 1000} kB`,
        ),
      ),
      row('database engine', engine, 'loads beside the first screen'),
      row('site plug-ins', plugins, 'loaded and kept only where a site has some'),
      row(
        'all screens',
        all - plugins,
        'scripts and styles, loaded when needed and kept for work offline',
      ),
    ].join('\n'),
  };
}

/** The folders whose sources make up most of the files, with their size before it is compressed. */
function heaviestFolders(outputs: Record<string, Output>, files: string[]): string[] {
  const sizes = new Map<string, number>();
  for (const [source, { bytesInOutput }] of files.flatMap((file) =>
    Object.entries(outputs[file]?.inputs ?? {}),
  )) {
    const folder = source.split('/').slice(0, 3).join('/');
    sizes.set(folder, (sizes.get(folder) ?? 0) + bytesInOutput);
  }

  return [...sizes]
    .toSorted(([, a], [, b]) => b - a)
    .slice(0, 10)
    .map(([folder, size]) => `  ${folder} ${Math.round(size / 1000)} kB`);
}

/** The source that makes up most of a built file. */
export function sourceOf({ inputs }: Output): string {
  const [largest] = Object.entries(inputs).toSorted(
    ([, a], [, b]) => b.bytesInOutput - a.bytesInOutput,
  );

  return largest?.[0] ?? '';
}

/** The build leaves its statistics beside the app. */
export function readOutputs(folder: string): Record<string, Output> {
  return JSON.parse(readFileSync(`${folder}/../browser-stats.json`, 'utf8')).outputs;
}

export function writeOutputs(folder: string, outputs: Record<string, Output>): void {
  writeFileSync(`${folder}/../browser-stats.json`, JSON.stringify({ outputs }));
}

import { createHash } from 'node:crypto';
import { globSync, readFileSync, renameSync, statSync, writeFileSync } from 'node:fs';
import { parseArgs } from 'node:util';

import { writeBranding } from './branding.ts';
import { config, writeEnvironment } from './config.ts';
import { namedIcons } from './icons.ts';
import { joinScreens } from './join-scripts.ts';
import { dropOtherLook } from './kit-styles.ts';
import { writePackageHost } from './package-host.ts';
import { prepareBuild } from './prepare-build.ts';
import { run } from './run-command.ts';
import { checkSize, firstScreenFiles, pluginFiles } from './size.ts';
import { splitFramework } from './split-framework.ts';

// `npm run build` writes the app to dist/app, ready for any web server that serves files.
// `npm run build -- --output FOLDER` writes it elsewhere, into a folder "browser".
const { output } = parseArgs({ options: { output: { type: 'string' } } }).values;
const folder = output ? `${output}/browser` : 'dist/app';
const CONFIGURATION = 'assets/env.json';

const problems = await prepareBuild();
if (problems.length) {
  fail(problems.join('\n'));
}

const build = await run('ng', [
  'build',
  '--stats-json',
  ...(output ? ['--output-path', output] : []),
]);
if (!build.ok) {
  fail(build.output);
}

if (!output) {
  renameSync(`${folder}/browser-stats.json`, 'dist/browser-stats.json');
}
writeEnvironment(`${folder}/${CONFIGURATION}`, 'production');
writeBranding(folder, config);
if (config.packageHost) {
  writePackageHost(output ? `${output}/packages` : 'dist/packages', config.packageHost.appUrl);
}
dropOtherLook(folder);
splitFramework(folder);
await joinScreens(folder);
preloadFirstScreen();
nameByContent('check-browser.js');
fillServiceWorker();

const size = checkSize(folder);
console.log(size.report);
if (size.problems.length) {
  fail(size.problems.join('\n'));
}
console.log(`\nBuilt in ${folder}`);

/** Has browsers load all that the first screen needs at once, beginning with what opens the databases. */
function preloadFirstScreen(): void {
  const page = readFileSync(`${folder}/index.html`, 'utf8');
  const links = firstScreenFiles(folder)
    .filter((file) => file.endsWith('.js'))
    .sort((a, b) => Number(b.startsWith('main')) - Number(a.startsWith('main')))
    .map((file) => `<link rel="modulepreload" href="${file}">`);
  links.push(`<link rel="preload" href="${CONFIGURATION}" as="fetch" crossorigin>`);

  writeFileSync(`${folder}/index.html`, page.replace('</head>', `${links.join('')}</head>`));
}

/** Browsers find such scripts without the service worker. The others wait for this one. */
function nameByContent(script: string): void {
  const path = `${folder}/index.html`;
  const name = script.replace(
    '.js',
    `-${digest(readFileSync(`${folder}/${script}`)).slice(0, 8)}.js`,
  );
  renameSync(`${folder}/${script}`, `${folder}/${name}`);
  writeFileSync(path, readFileSync(path, 'utf8').replace(script, name));
}

/** Gives the service worker the list of files that it has to keep, their pages, and a version that changes with any of them. */
function fillServiceWorker(): void {
  const icons = new Set(namedIcons().pictures);
  const files = globSync('**/*.*', { cwd: folder })
    .filter((file) => statSync(`${folder}/${file}`).isFile())
    .filter((file) => !file.startsWith('assets/icons/') || icons.has(file))
    .filter((file) => file !== 'sw.js')
    .sort();
  // The page of all screens has the app's own address.
  const nameOf = (file: string) => (file === 'index.html' ? './' : file);
  const digests = files.map((file) => [nameOf(file), digest(readFileSync(`${folder}/${file}`))]);
  const { build } = JSON.parse(readFileSync(`${folder}/${CONFIGURATION}`, 'utf8'));
  const list = JSON.stringify({
    ...Object.fromEntries(digests),
    [CONFIGURATION]: String(build.compilationTime),
  });
  const pages = files
    .filter((file) => file.endsWith('.html'))
    .map((file) => [nameOf(file), readFileSync(`${folder}/${file}`, 'utf8')]);

  const size = files.reduce((sum, file) => sum + statSync(`${folder}/${file}`).size, 0);

  const path = `${folder}/sw.js`;
  const worker = readFileSync(path, 'utf8')
    .replace("VERSION = 'development'", `VERSION = '${digest(list)}'`)
    .replace('APP_FILES = {}', `APP_FILES = ${list}`)
    .replace('APP_SIZE = 0', `APP_SIZE = ${size}`)
    .replace('PLUGIN_FILES = []', `PLUGIN_FILES = ${JSON.stringify(pluginFiles(folder))}`)
    .replace('PAGES = {}', () => `PAGES = ${JSON.stringify(Object.fromEntries(pages))}`);
  writeFileSync(path, worker);
}

function digest(content: string | Buffer): string {
  return createHash('sha256').update(content).digest('hex').slice(0, 12);
}

function fail(message: string): never {
  console.error(message);
  process.exit(1);
}

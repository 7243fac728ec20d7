import { spawn, type ChildProcess } from 'node:child_process';
import { watch } from 'node:fs';
import { createServer } from 'node:net';
import { createInterface } from 'node:readline';
import { parseArgs } from 'node:util';

import { writeEnvironment } from './config.ts';
import { configurations, type ConfigurationName } from './configurations.ts';
import { startPackageHost } from './package-host.ts';
import { prepareBuild } from './prepare-build.ts';

// `npm start` runs the app with live reload, and two demo sites. `npm start -- --sites url` offers the sites in
// another way; the names stand in configurations.ts.
const { values } = parseArgs({ options: { sites: { type: 'string', default: 'own' } } });
if (!(values.sites in configurations)) {
  console.error(`--sites takes one of: ${Object.keys(configurations).join(', ')}`);
  process.exit(1);
}

/** What `ng serve` prints beside errors and "complete": tables of files, and notes for those who start it themselves. */
const NOISE =
  /\| |^\s*$|more lazy chunks|Local:|Watch mode|Building|Rebuilding|reload sent|update sent|^NOTE|\[vite\]/;

const children: ChildProcess[] = [];
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
  process.on(signal, () => stop(0));
}

console.log('Starting. The first time takes a moment.');
const port = await freePort(8100);
const appUrl = `http://localhost:${port}`;
const [site, oldSite] = await startDemoSites();
const { url: packagesUrl } = await startPackageHost(appUrl, await freePort(8110));
const offerSites = configurations[values.sites as ConfigurationName];
writeEnvironment('.generated/assets/env.json', 'development', {
  ...offerSites(site, oldSite),
  packageHost: { url: packagesUrl, appUrl },
});
await prepare();
watch(
  'src',
  { recursive: true },
  (_, file) => file?.match(/\blang\b.*\.json$|\brun-time\b/) && void prepare(),
);
await startApp();

console.log(`
  App            ${appUrl}
  Demo site      ${site}
  Old demo site  ${oldSite}

  Sign in as student, student2, student3, teacher or admin. The password is the user name.
  Ctrl+C ends everything.
`);

async function prepare(): Promise<void> {
  (await prepareBuild()).forEach((problem) => console.error(problem));
}

/** Starts the demo sites, and again whenever their code changes. Answers their addresses. */
function startDemoSites(): Promise<string[]> {
  const addresses: string[] = [];

  return new Promise((resolve) => {
    const program = ['demo-site/main.ts', '--app-url', appUrl];
    start('node', ['--watch', '--watch-preserve-output', ...program], (line) => {
      const address = line.match(/^(?:Old d|D)emo site: (\S+)/)?.[1];
      if (!address) {
        console.log(line);
      } else if (addresses.push(address) === 2) {
        resolve(addresses);
      }
    });
  });
}

function startApp(): Promise<void> {
  return new Promise((resolve) => {
    start('ng', ['serve', '--port', String(port)], (line) => {
      if (!NOISE.test(line)) {
        console.log(line);
      }
      if (line.includes('Local:')) {
        resolve();
      }
    });
  });
}

/** Runs a program that belongs to this one: when one of them ends, all do. */
function start(command: string, args: string[], onLine: (line: string) => void): void {
  const child = spawn(command, args, {
    stdio: ['ignore', 'pipe', 'inherit'],
    shell: process.platform === 'win32',
  });
  children.push(child);
  createInterface(child.stdout!).on('line', onLine);
  child.on('exit', (code) => {
    console.error(`"${command} ${args.join(' ')}" has ended.`);
    stop(code || 1);
  });
}

function stop(code: number): never {
  children.forEach((child) => child.kill());
  process.exit(code);
}

async function freePort(wanted: number): Promise<number> {
  const isFree = await new Promise((resolve) => {
    const server = createServer()
      .once('error', () => resolve(false))
      .listen(wanted, 'localhost', () => server.close(() => resolve(true)));
  });

  return isFree ? wanted : freePort(wanted + 1);
}

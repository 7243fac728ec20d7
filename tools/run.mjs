// Runs one of the tools beside this file: `node tools/run.mjs check src/login`.
// It works with any Node.js from 20 on: it installs what is missing, then goes on with the project's own Node.js.
import { spawn, spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = dirname(dirname(fileURLToPath(import.meta.url)));
const bin = join(root, 'node_modules', '.bin');
const [tool, ...values] = process.argv.slice(2);

process.chdir(root);
if (!dependenciesAreInstalled()) {
  console.log('Installing dependencies. This takes a minute the first time.');
  const { status } = spawnSync('npm', ['ci', '--include=dev', '--loglevel=error'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (status !== 0) {
    console.error('The dependencies could not be installed; npm says why above.');
    process.exit(1);
  }
}

// One installed package is "node" itself, so every program that is started from here runs with that version.
const child = spawn(join(bin, 'node'), [join('tools', `${tool}.ts`), ...values], {
  stdio: 'inherit',
  shell: process.platform === 'win32',
  env: { ...process.env, PATH: bin + delimiter + process.env.PATH },
});
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
  // Ctrl+C reaches the tool by itself; this process only has to wait for it.
  process.on(signal, () => signal === 'SIGINT' || child.kill(signal));
}
child.on('exit', (code, signal) => {
  if (signal && signal !== 'SIGINT') {
    console.error(`"${tool}" was ended from outside (${signal}).`);
  }
  process.exit(code ?? 1);
});

/** Compares what npm has installed with the lock file. */
function dependenciesAreInstalled() {
  try {
    const wanted = JSON.parse(readFileSync('package-lock.json', 'utf8')).packages;
    const installed = JSON.parse(readFileSync('node_modules/.package-lock.json', 'utf8')).packages;

    return Object.entries(wanted).every(
      ([path, { version, optional }]) =>
        path === '' || optional || installed[path]?.version === version,
    );
  } catch {
    return false;
  }
}

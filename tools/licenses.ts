import { globSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, dirname } from 'node:path';

import { config } from './config.ts';

interface PackageDescription {
  name: string;
  version: string;
  license?: string;
  repository?: string | { url: string };
  homepage?: string;
  author?: string | { name?: string };
  dependencies?: Record<string, string>;
}

/** Packages that say less about themselves than is true. */
const LICENSES: Record<string, string> = {
  // The player that it wraps has a licence of its own.
  'h5p-standalone': 'MIT AND GPL-3.0-only',
};

/** Lists the packages that the app is made of, with their licences, for its screen about them. */
export function writeLicenses(folder: string): void {
  const packages = new Map<string, object>();
  const { dependencies = {} } = readPackage('.')!;
  Object.keys(dependencies).forEach((name) => addPackage(name, packages));
  const sorted = Object.fromEntries(
    [...packages].sort(([one], [other]) => one.localeCompare(other)),
  );

  // Screens look for the list of their version; in development that is "main".
  for (const version of [`v${config.versionname}`, 'main']) {
    const file = `${folder}/${version}/licenses.json`;
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, JSON.stringify(sorted));
  }
}

function addPackage(name: string, packages: Map<string, object>): void {
  const folder = `node_modules/${name}`;
  const description = readPackage(folder);
  const key = description && `${name}@${description.version}`;
  if (!key || packages.has(key)) {
    return;
  }

  const { license, repository, homepage, author, dependencies = {} } = description;
  const source = typeof repository === 'string' ? repository : repository?.url;
  const publisher = typeof author === 'string' ? author.replace(/\s*[<(].*/, '') : author?.name;
  const [licenseFile] = globSync('{LICENSE,LICENCE,license}*', { cwd: folder });
  packages.set(key, {
    licenses: LICENSES[name] ?? license,
    repository: source && toAddress(source),
    publisher,
    url: homepage,
    licenseFile: licenseFile && basename(licenseFile),
  });
  Object.keys(dependencies).forEach((other) => addPackage(other, packages));
}

function readPackage(folder: string): PackageDescription | undefined {
  try {
    return JSON.parse(readFileSync(`${folder}/package.json`, 'utf8'));
  } catch {
    // Optional for this machine, or kept inside another package.
    return undefined;
  }
}

/** "git+https://host/a/b.git" and "a/b" as addresses for people. */
function toAddress(repository: string): string {
  const address = repository
    .replace(/^git\+/, '')
    .replace(/^(ssh:\/\/)?git@([^:/]+)[:/]/, 'https://$2/')
    .replace(/\.git$/, '');

  return /^[\w-]+\/[\w.-]+$/.test(address) ? `https://github.com/${address}` : address;
}

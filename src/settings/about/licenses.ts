import { CoreConstants } from '@/services/constants';

/** Where the lists of all versions lie. This version's is built into the app. */
const LISTS = 'assets/licenses/';
/** Repositories there show a file under an address that can be put together. */
const CODE_HOST = 'github.com';
/** The app itself, where a list has it. */
const APP_PACKAGE = 'ruruzariruvo';

/** A package that the app is made of. */
export interface CoreLicenseEntry {
  name: string;
  version: string;
  licenses?: string;
  repository?: string;
  publisher?: string;
  url?: string;
  email?: string;
  licenseFile?: string;
  licenseUrl?: string;
}

type ListedPackage = Omit<CoreLicenseEntry, 'licenses'> & { licenses?: string | string[] };

/** The version under which the app's sources are published. */
export function appLicenseVersion(): string {
  return CoreConstants.BUILD.isDevelopment ? 'main' : `v${CoreConstants.CONFIG.versionname}`;
}

export function licensesUrl(): string {
  return new URL(`${LISTS}${appLicenseVersion()}/licenses.json`, document.baseURI).href;
}

export async function readLicenses(): Promise<CoreLicenseEntry[]> {
  const answer = await fetch(licensesUrl());
  const packages: Record<string, ListedPackage> = await answer.json();

  return Object.entries(packages).map(([key, entry]) => toEntry(key, entry));
}

/** Those in which the text occurs anywhere. */
export function filterLicenses(entries: CoreLicenseEntry[], text: string): CoreLicenseEntry[] {
  const wanted = text.trim().toLowerCase();

  return entries.filter(({ name, version, licenses, repository, publisher, url, email }) =>
    [name, version, licenses, repository, publisher, url, email].some((value) =>
      value?.toLowerCase().includes(wanted),
    ),
  );
}

/** The key is a name and a version: "@angular/core@22.3.4". */
function toEntry(key: string, entry: ListedPackage): CoreLicenseEntry {
  const end = key.lastIndexOf('@');
  const name = key.slice(0, Math.max(end, 0));
  const version = key.slice(end + 1);
  const repository = entry.repository?.replace('git://', 'https://');
  const revision = name === APP_PACKAGE ? appLicenseVersion() : version;
  const hasAddress = !!entry.licenseFile && (repository?.indexOf(CODE_HOST) ?? 0) > 0;

  return {
    ...entry,
    name,
    version,
    licenses: [entry.licenses ?? []].flat().join(', '),
    repository,
    licenseUrl: hasAddress ? `${repository}/blob/${revision}/${entry.licenseFile}` : undefined,
  };
}

import { isLocalFile } from '../util/local-file';
import type { CoreLocalFile } from '../util/utils';
import type { CoreFormFile, CoreSiteFile } from './file-helper';

/*
 * Lists of files, as forms have them: those of the site, and those of this device.
 */

/** Of a file of the site: as that lists it, else from its address. */
export function nameOfFile(file: CoreLocalFile | Partial<CoreSiteFile>): string {
  if (isLocalFile(file)) {
    return file.name;
  }
  const [name = ''] = (file.fileurl ?? '').split(/[?#]/, 1)[0].split('/').slice(-1);
  try {
    return file.filename || decodeURIComponent(name);
  } catch {
    return name;
  }
}

/** Forms remember a file that was there before as its name and its address, which is empty for one of this device. */
export function isSameFile(a: CoreFormFile, b: CoreFormFile): boolean {
  if (isLocalFile(a) && isLocalFile(b)) {
    return a.fullPath === b.fullPath;
  }
  const [first, second] = [a, b].map((file) => (isLocalFile(file) ? '' : (file.fileurl ?? '')));

  return nameOfFile(a) === nameOfFile(b) && first === second;
}

export const haveOtherFiles = (a: CoreFormFile[], b: CoreFormFile[]): boolean =>
  a.length !== b.length || a.some((file, index) => !isSameFile(file, b[index]));

/**
 * What somebody has made of the `former` files, with those that have come to the site since, and without those that have gone
 * there. Of the former ones, some may have been sent from here.
 */
export function joinFileLists(
  former: CoreFormFile[],
  own: CoreFormFile[],
  onSite: CoreFormFile[],
): CoreFormFile[] {
  const isIn = (list: CoreFormFile[], file: CoreFormFile) =>
    list.some((one) => isSameFile(one, file));
  // It has become a file of the site, with the same name.
  const wasSent = (file: CoreFormFile) =>
    former.some((one) => isLocalFile(one) && one.name === nameOfFile(file));

  return [
    ...onSite.filter((file) => isIn(own, file) || !(isIn(former, file) || wasSent(file))),
    ...own.filter((file) => !isIn(onSite, file) && (isLocalFile(file) || !isIn(former, file))),
  ];
}

/** Of two files with one name, also from different folders, the site would keep the last. Those of the site come first. */
export function namesInDraft(files: CoreFormFile[]): Map<CoreFormFile, string> {
  const names = new Map<CoreFormFile, string>();
  const [own, sites] = [true, false].map((isOwn) =>
    files.filter((file) => isLocalFile(file) === isOwn),
  );
  for (const file of [...sites, ...own]) {
    names.set(file, uniqueName(nameOfFile(file), [...names.values()]));
  }

  return names;
}

/** The same files, as the site will call them. */
export function nameAsSent(files: CoreFormFile[]): CoreFormFile[] {
  const names = namesInDraft(files);

  return files.map((file) => (isLocalFile(file) ? { ...file, name: names.get(file)! } : file));
}

/** A name that isn't taken yet: "notes.pdf", then "notes (2).pdf". Names that differ in capitals only count as one. */
export function uniqueName(name: string, taken: Iterable<string>): string {
  const others = new Set([...taken].map((other) => other.toLowerCase()));
  const [, base, extension] = /^(.+?)(\.[^.]*)?$/s.exec(name) ?? ['', name, ''];
  let unique = name;
  for (let number = 2; others.has(unique.toLowerCase()); number++) {
    unique = `${base} (${number})${extension ?? ''}`;
  }

  return unique;
}

import type { CoreCourseModuleFile } from '@/services/course/course.contract';
import { isFileName } from '@/services/files/file-paths';

export interface FolderNode {
  name: string;
  folders: FolderNode[];
  files: CoreCourseModuleFile[];
}

/** The files of a module in their folders, in alphabetical order. Files whose path leads out of it are left out. */
export function toFolderTree(files: CoreCourseModuleFile[]): FolderNode {
  const root: FolderNode = { name: '', folders: [], files: [] };
  for (const file of files) {
    const names = file.filepath.split('/').filter(Boolean);
    if ([...names, file.filename].every(isFileName)) {
      names.reduce(folderIn, root).files.push(file);
    }
  }
  sort(root);

  return root;
}

function folderIn({ folders }: FolderNode, name: string): FolderNode {
  let folder = folders.find((other) => other.name === name);
  if (!folder) {
    folder = { name, folders: [], files: [] };
    folders.push(folder);
  }

  return folder;
}

function sort({ folders, files }: FolderNode): void {
  const { compare } = new Intl.Collator(undefined, { numeric: true });
  folders.sort((a, b) => compare(a.name, b.name));
  files.sort((a, b) => compare(a.filename, b.filename));
  folders.forEach(sort);
}

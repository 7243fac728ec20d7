/*
 * Lists, adds, deletes and serves files, both people's own and those of the site. They are all in
 * one flat list, where a file without an owner belongs to the site. Folders aren't stored: they
 * exist only as the paths of the files in them, so a folder is gone with its last file. Adding and
 * deleting touch only the files of the signed-in person.
 */
import type { AddonPrivateFilesEntry } from '../../src/settings/private-files/private-files.contract.ts';
import { takeDrafts } from '../core/attachments.ts';
import { contextOf, idOfContext, systemContext } from '../core/contexts.ts';
import { fileUrl, mimetypeOf } from '../core/files.ts';
import { refuse } from '../core/refusal.ts';
import type { DemoSite } from '../core/site.ts';
import { feature } from '../feature.ts';
import { contentOf, type KeptFile, quota, seedFiles, sizeOf } from './seed.ts';

interface Data {
  files: KeptFile[];
}

/**
 * The component in the links of each root. The file handlers below use the same names as their
 * keys, so that a link from a listing finds its handler.
 */
const places = { my: 'user_private', site: 'site_files' };

/** People's own files, and those that the site has for everybody. */
export default feature({
  name: 'private-files',
  seed: ({ now }): Data => ({ files: seedFiles(now) }),

  functions: {
    core_files_get_files: ({ root, folder }, { site, user, data }) => {
      const owner = root === 'my' ? user.id : undefined;
      const context = owner ? contextOf('user', owner) : systemContext;
      // A folder brings its own context, which has to be that of the chosen root.
      if (folder && folder.contextid !== context) {
        refuse('nopermissions');
      }
      const files = data.files.filter((file) => file.owner === owner);
      const path = folder?.filepath ?? '/';
      // The top folder may be empty, but any other has to have a file in it or below it to exist.
      if (path !== '/' && !files.some((file) => file.folder.startsWith(path))) {
        refuse('invalidrecord');
      }
      return { files: listFolder(site, files, path, { root, context }) };
    },

    core_files_get_private_files_info: (_, { user, data }) => {
      const files = ownFiles(data, user.id);
      return { filecount: files.length, filesizewithoutreferences: sizeOfAll(files) };
    },

    core_files_add_private_files: ({ draftitemid }, call) => {
      const { user, data, now } = call;
      const added = takeDrafts(call, draftitemid);
      // Counts bytes and not characters, so an é in a text counts as two.
      const size = added.reduce((sum, { content }) => sum + Buffer.byteLength(content), 0);
      // Measures all new files together before the first is stored, so they are added all or not
      // at all. Filling the quota exactly is allowed.
      if (sizeOfAll(ownFiles(data, user.id)) + size > quota) {
        refuse('userquotalimit', {
          en: 'There is no room left for this file.',
          id: 'Tidak ada ruang lagi untuk berkas ini.',
        });
      }
      for (const { filename, content } of added) {
        // Looks at the list anew for each file, because those just added take names too: two
        // drafts called a.txt become a.txt and a (1).txt.
        const name = freeName(ownFiles(data, user.id), filename);
        data.files.push({
          owner: user.id,
          folder: '/',
          filename: name,
          content,
          modified: Math.floor(now),
        });
      }
      return { status: true };
    },

    core_files_delete_private_files: ({ files }, { user, data }) => {
      // Deleting a folder takes everything below it. This needs the slash at the end of the path,
      // as listFolder gives it: /notes/ covers /notes/old/ but not /notes2/.
      const isDeleted = ({ owner, folder, filename }: KeptFile) =>
        owner === user.id &&
        files.some((entry) =>
          entry.isdir
            ? folder.startsWith(entry.filepath)
            : folder === entry.filepath && filename === entry.filename,
        );
      data.files = data.files.filter((file) => !isDeleted(file));
      return { status: true };
    },
  },

  files: {
    [places.my]: ({ contextid, path, user }, { data }) =>
      idOfContext('user', contextid) === user?.id
        ? findFile(ownFiles(data, user?.id), path)
        : undefined,
    // The site's files are for anybody who is signed in.
    [places.site]: ({ path, user }, { data }) => user && findFile(ownFiles(data, undefined), path),
  },
});

/**
 * Without an owner this gives the files of the site.
 */
const ownFiles = (data: Data, owner?: number) => data.files.filter((file) => file.owner === owner);

const sizeOfAll = (files: KeptFile[]) => files.reduce((sum, file) => sum + sizeOf(file), 0);

function findFile(files: KeptFile[], path: string) {
  // The path comes without its first slash, as listFolder cuts it off for the link.
  const file = files.find(({ folder, filename }) => `${folder}${filename}` === `/${path}`);
  return file && { filename: file.filename, content: contentOf(file) };
}

/** The folders first, each by its name. */
function listFolder(
  site: DemoSite,
  files: KeptFile[],
  path: string,
  { root, context }: { root: keyof typeof places; context: number },
): AddonPrivateFilesEntry[] {
  const place = { contextid: context, component: places[root], itemid: 0 };
  // Takes only the next step below the path: in /a/, a file in /a/b/c/ gives b. Several files can
  // give the same name, so the Set below keeps one of each.
  const names = files
    .filter(({ folder }) => folder.startsWith(path) && folder !== path)
    .map(({ folder }) => folder.slice(path.length).split('/')[0]);
  return [
    ...[...new Set(names)].sort().map((name) => ({
      ...place,
      filearea: 'files',
      filepath: `${path}${name}/`,
      filename: name,
      isdir: true,
    })),
    ...files
      .filter(({ folder }) => folder === path)
      .sort((a, b) => a.filename.localeCompare(b.filename))
      .map((file) => ({
        ...place,
        filearea: 'files',
        filepath: path,
        filename: file.filename,
        isdir: false,
        filesize: sizeOf(file),
        timemodified: file.modified,
        mimetype: mimetypeOf(file.filename).split(';')[0],
        fileurl: fileUrl(site, {
          ...place,
          area: 'files',
          path: `${path}${file.filename}`.slice(1),
        }),
      })),
  ];
}

function freeName(files: KeptFile[], filename: string): string {
  const isTaken = (name: string) =>
    files.some((file) => file.folder === '/' && file.filename === name);
  // Only the last ending is split off: a.tar.gz gives a.tar and .gz. The stem has at least one
  // character, so .env stays whole and becomes .env (1). An empty filename doesn't match and fails
  // here.
  const [, stem, ending] = /^(.+?)(\.[^.]*)?$/s.exec(filename)!;
  let name = filename;
  // Counts up from 1 to the first free name, always from the original stem, so a second copy is
  // called a (2).txt and not a (1) (1).txt.
  for (let number = 1; isTaken(name); number++) {
    name = `${stem} (${number})${ending ?? ''}`;
  }
  return name;
}

/** Each open tab has a folder of its own here, for files that nobody needs after it. */
export const TAB_FOLDERS = 'tmp';

const tab = crypto.randomUUID();
let claim: Promise<void> | undefined;

export const ownTabFolder = `${TAB_FOLDERS}/${tab}`;

/** Call it before writing into the folder: from then on this tab holds a lock, and nobody sweeps away what lies there. */
export function claimTabFolder(): Promise<void> {
  return (claim ??= new Promise((resolve) => {
    const keep = () => {
      resolve();
      return new Promise(() => {});
    };
    void (navigator.locks ? navigator.locks.request(lockOf(tab), keep) : keep());
  }));
}

/** Which of these folders belong to tabs that were closed. */
export async function findLeftFolders(folders: string[]): Promise<string[]> {
  const { held = [] } = (await navigator.locks?.query()) ?? {};
  const locks = held.map(({ name }) => name);

  return folders.filter((folder) => folder !== tab && !locks.includes(lockOf(folder)));
}

const lockOf = (folder: string) => `temporary-files ${folder}`;

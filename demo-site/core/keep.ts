import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { deserialize, serialize } from 'node:v8';
import type { DemoSite, SiteState } from './site.ts';

/** Keeps what the sites remember in a file, when there is one. */
export function openKeptStates(file: string | undefined) {
  const states = file ? readStates(file) : {};
  const sites = new Map<string, DemoSite>();
  let timer: NodeJS.Timeout | undefined;

  const saveNow = () => {
    clearTimeout(timer);
    timer = undefined;
    if (file) {
      for (const [key, site] of sites) {
        states[key] = site.state;
      }
      // Renamed when complete, so that a crash never leaves half a file.
      writeFileSync(`${file}.new`, serialize(states), { mode: 0o600 });
      renameSync(`${file}.new`, file);
    }
  };

  return {
    read: (profile: string, name: string): SiteState | undefined => states[`${profile}/${name}`],
    watch: (profile: string, name: string, site: DemoSite) => sites.set(`${profile}/${name}`, site),
    save: () => {
      timer ??= file ? setTimeout(saveNow, 500).unref() : undefined;
    },
    saveNow,
  };
}

function readStates(file: string): Record<string, SiteState> {
  try {
    return deserialize(readFileSync(file));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') {
      return {};
    }
    throw new Error(`${file} can't be read. Delete it to start from the seed.`, { cause: error });
  }
}

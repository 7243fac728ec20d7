import { Injectable, type Signal, signal, untracked, type WritableSignal } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';

export interface DownloadProgress {
  /** How many parts have come. */
  count: number;
  /** Of how many. */
  total: number;
}

export interface RunningDownload {
  /** Fails when the download does. */
  end: Promise<void>;
  /** Nothing while nobody knows how many parts there are. */
  progress: Signal<DownloadProgress | undefined>;
}

/** Names the downloads among those of an account. */
export const downloadIdOf = {
  module: (cmId: number) => `module ${cmId}`,
  section: (sectionId: number) => `section ${sectionId}`,
  course: (courseId: number) => `course ${courseId}`,
};

/** The downloads under way. After a restart there are none, and what was there before holds again. */
@Injectable({ providedIn: 'root' })
export class CoreRunningDownloadsProvider {
  private readonly running = signal<ReadonlyMap<string, RunningDownload>>(new Map());

  /** Views that ask for it follow it. */
  find(siteId: string, id: string): RunningDownload | undefined {
    return this.running().get(keyOf(siteId, id));
  }

  /** Runs a download, or joins the one under way with the same id. */
  run(
    siteId: string,
    id: string,
    download: (progress: WritableSignal<DownloadProgress | undefined>) => Promise<void>,
  ): Promise<void> {
    const key = keyOf(siteId, id);
    const running = untracked(this.running).get(key);
    if (running) {
      return running.end;
    }

    const progress = signal<DownloadProgress | undefined>(undefined);
    const end = Promise.resolve(progress)
      .then(download)
      .finally(() => this.change((all) => all.delete(key)));
    this.change((all) => all.set(key, { end, progress }));

    return end;
  }

  private change(change: (all: Map<string, RunningDownload>) => unknown): void {
    this.running.update((former) => {
      const all = new Map(former);
      change(all);

      return all;
    });
  }
}

export const CoreRunningDownloads = makeSingleton(CoreRunningDownloadsProvider);

const keyOf = (siteId: string, id: string) => `${siteId} ${id}`;

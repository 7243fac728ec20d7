import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '../events/events';
import { CoreSites } from '../sites/sites';
import type { CorePagedItemsSource } from './paged-items-source';

interface SourceClass<Source, Args extends unknown[]> {
  new (...args: Args): Source;
  getSourceId(...args: Args): string;
}

interface Entry {
  sourceClass: unknown;
  id: string;
  source: CorePagedItemsSource;
  holders: Set<object>;
}

/** Shares the sources of lists: for each account, there is one of a class with the same arguments. */
@Injectable({ providedIn: 'root' })
export class CoreItemsSourcesTrackerService {
  private entries: Entry[] = [];

  constructor() {
    // The next account must not see what the last one has read.
    CoreEvents.on(CoreEvents.LOGOUT, () => (this.entries = []));
  }

  /** The source with these arguments, made if there is none. */
  getOrCreateSource<Source extends CorePagedItemsSource, Args extends unknown[]>(
    sourceClass: SourceClass<Source, Args>,
    args: Args,
  ): Source {
    const known = this.getSource(sourceClass, args);
    if (known) {
      return known;
    }
    const source = new sourceClass(...args);
    this.entries.push({ sourceClass, id: idOf(sourceClass, args), source, holders: new Set() });

    return source;
  }

  /** The source with these arguments, if there is one. */
  getSource<Source extends CorePagedItemsSource, Args extends unknown[]>(
    sourceClass: SourceClass<Source, Args>,
    args: Args,
  ): Source | undefined {
    const id = idOf(sourceClass, args);
    const entry = this.entries.find(
      (other) => other.sourceClass === sourceClass && other.id === id,
    );

    return entry?.source as Source | undefined;
  }

  /** Tells that somebody uses the source, which stays for as long. */
  addReference(source: CorePagedItemsSource, holder: object): void {
    this.find(source)?.holders.add(holder);
  }

  /** The source goes with the last one who uses it. */
  removeReference(source: CorePagedItemsSource, holder: object): void {
    const entry = this.find(source);
    if (entry?.holders.delete(holder) && !entry.holders.size) {
      this.entries = this.entries.filter((other) => other !== entry);
    }
  }

  private find(source: CorePagedItemsSource): Entry | undefined {
    return this.entries.find((entry) => entry.source === source);
  }
}

export const CoreItemsSourcesTracker = makeSingleton(CoreItemsSourcesTrackerService);

function idOf<Args extends unknown[]>(sourceClass: SourceClass<unknown, Args>, args: Args): string {
  return `${CoreSites.getCurrentSiteId()} ${sourceClass.getSourceId(...args)}`;
}

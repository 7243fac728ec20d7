import { InjectionToken } from '@angular/core';

import { CoreFeatures } from '@/services/features/features';
import { CoreSites } from '@/services/sites/sites';

/** A place beside the device's own files where people can choose one for a form. */
export interface CoreFileSource {
  /** The key of its name. */
  title: string;
  icon: string;
  /** Whether there is anything to choose from. */
  hasFiles(siteId: string): Promise<boolean>;
  /** Lets somebody choose. Fails with a `CoreCanceledError` when they give up. The form gets a copy. */
  pick(mimetypes: string[]): Promise<File>;
}

/** Features provide theirs: `{ provide: CORE_FILE_SOURCES, useValue: source, multi: true }`. */
export const CORE_FILE_SOURCES = new InjectionToken<CoreFileSource[]>('CORE_FILE_SOURCES');

/** Those that have something for the current account. */
export async function findFileSources(): Promise<CoreFileSource[]> {
  const siteId = CoreSites.getCurrentSiteId();
  const sources = CoreFeatures.collect(CORE_FILE_SOURCES);
  const answers = await Promise.all(
    sources.map((source) => source.hasFiles(siteId).catch(() => false)),
  );

  return sources.filter((_, index) => answers[index]);
}

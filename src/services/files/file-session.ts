import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreSites } from '@/services/sites/sites';
import type { CoreFormFile } from './file-helper';

/** The files of forms that go over several pages. The lists are the very ones that the pages change. */
@Injectable({ providedIn: 'root' })
export class CoreFileSessionProvider {
  private readonly lists = new Map<string, CoreFormFile[]>();

  setFiles(
    component: string,
    id: string | number,
    files: CoreFormFile[],
    siteId = CoreSites.getCurrentSiteId(),
  ): void {
    this.lists.set(keyOf(component, id, siteId), files);
  }

  /** The list, or nothing when none was set. */
  getFiles(
    component: string,
    id: string | number,
    siteId = CoreSites.getCurrentSiteId(),
  ): CoreFormFile[] | undefined {
    return this.lists.get(keyOf(component, id, siteId));
  }
}

export const CoreFileSession = makeSingleton(CoreFileSessionProvider);

const keyOf = (component: string, id: string | number, siteId: string) =>
  JSON.stringify([siteId, component, String(id)]);

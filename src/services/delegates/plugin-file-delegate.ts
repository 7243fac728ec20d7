import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreError } from '@/services/errors/errors';
import { CoreSites } from '@/services/sites/sites';
import { fetchFileHeaders } from '@/services/util/file-headers';
import { CoreDelegate, type CoreDelegateHandler } from './delegate';

/**
 * Knows how a component of a site names its files. `urlArgs` are the parts of a file's address from its context on:
 * context, component, area, and so on.
 */
export interface CorePluginFileHandler extends CoreDelegateHandler {
  /** As in "mod_page". */
  component: string;
  /** Finds the part of the address that changes with each revision of the file, if there is one. */
  getComponentRevisionRegExp(urlArgs: string[]): RegExp | undefined;
  /** What stands there instead, for all revisions. */
  getComponentRevisionReplace(urlArgs: string[]): string;
}

/** Files of the components of a site. */
@Injectable({ providedIn: 'root' })
export class CorePluginFileDelegateService extends CoreDelegate<CorePluginFileHandler> {
  constructor() {
    super('CorePluginFileDelegate', 'component');
  }

  /** The size of a file in bytes, as its server tells it. Fails when it can't be had. */
  async getFileSize({ fileurl }: { fileurl: string }, siteId?: string): Promise<number> {
    const headers = await fetchFileHeaders(fileurl, await CoreSites.getSite(siteId));
    const size = headers.get('content-length');
    if (!size) {
      throw new CoreError('The server did not tell the size of the file');
    }

    return Number(size);
  }

  /** The address that all revisions of a file have in common. */
  removeRevision(url: string): string {
    const urlArgs = /\/pluginfile\/([^?#]*)/.exec(url)?.[1].split('/') ?? [];
    // Also for files of accounts that aren't in use.
    const [handler] = this.findRegistered(urlArgs[1]);
    const revision = handler?.getComponentRevisionRegExp(urlArgs);

    return revision
      ? url.replace(revision, () => handler.getComponentRevisionReplace(urlArgs))
      : url;
  }
}

export const CorePluginFileDelegate = makeSingleton(CorePluginFileDelegateService);

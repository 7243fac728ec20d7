import { Injectable } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { makeSingleton } from '@/platform/singleton';
import { CorePluginFileDelegate } from '@/services/delegates/plugin-file-delegate';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreFile } from '@/services/files/file';
import { CoreFilepool } from '@/services/files/filepool';
import { openUnpacked, unpack, type UnpackedFiles } from '@/services/files/unpacked-file';
import { CorePackages } from '@/services/packages/packages';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';

/** What stands around a content. */
export interface CoreH5PDisplayOptions {
  /** A bar below it, which holds the next one. */
  frame: boolean;
  /** Who has made it, and what others may do with it. */
  copyright: boolean;
}

/** A content of a site. */
export interface CoreH5PContent {
  /** The address of its package. */
  fileUrl: string;
  /** The site's own page that plays it. */
  onlinePlayerUrl: string;
  /** What its package on this device belongs to. */
  component?: string;
  componentId?: string | number;
}

/** The package of a content, to be played. */
export interface CoreH5PPackage {
  files: UnpackedFiles;
  /** Frees the space that they take. */
  close(): Promise<void>;
}

/** Interactive contents: packages that are played in the app, or by the site's own player. */
@Injectable({ providedIn: 'root' })
export class CoreH5PProvider {
  readonly h5pPlayer = {
    /** Sites name the parts to show in the address of a content. */
    getDisplayOptionsFromUrlParams: (params: Record<string, string>): CoreH5PDisplayOptions => ({
      frame: params['frame'] === '1',
      copyright: params['copyright'] === '1',
    }),
  };

  /** Whether the site keeps its contents from being played without it. */
  isOfflineDisabledInSite(site = CoreSites.getRequiredCurrentSite()): boolean {
    return site.isOfflineDisabled() || site.isFeatureDisabled('NoDelegate_H5POffline');
  }

  /** Whether the site hands out the packages of its contents. Older ones only play them. */
  canGetTrustedH5PFileInSite(site = CoreSites.getRequiredCurrentSite()): boolean {
    return site.isVersionGreaterEqualThan('3.9');
  }

  /**
   * Whether a content may be downloaded and played here. Anybody may write an address into a text, so its player and its
   * package both have to be the site's.
   */
  canKeep(site: CoreSite, { fileUrl, onlinePlayerUrl }: CoreH5PContent): boolean {
    return (
      site.canDownloadFiles() &&
      !this.isOfflineDisabledInSite(site) &&
      this.canGetTrustedH5PFileInSite(site) &&
      site.containsUrl(onlinePlayerUrl) &&
      site.containsUrl(fileUrl)
    );
  }

  /**
   * Opens a content's package. It is downloaded first when it isn't here or there is a newer one, unless it is too
   * large for that without a question. Answers nothing when it can't be played here.
   */
  async openPackage(siteId: string, content: CoreH5PContent): Promise<CoreH5PPackage | undefined> {
    const site = await CoreSites.getSite(siteId);
    if (!CorePackages.isAvailable() || !this.canKeep(site, content)) {
      return undefined;
    }
    const { fileUrl, component, componentId } = content;
    const getState = () =>
      CoreUtils.ignoreErrors(CoreFilepool.getFileStateByUrl(siteId, fileUrl), undefined);
    const state = await getState();
    if (state !== DownloadStatus.DOWNLOADED && (await this.isQuicklyLoaded(siteId, fileUrl))) {
      // What is here serves as well.
      await CoreUtils.ignoreErrors(
        CoreFilepool.addToQueueByUrl(siteId, fileUrl, component, componentId),
      );
    }
    const address = await CoreUtils.ignoreErrors(CoreFilepool.getInternalUrlByUrl(siteId, fileUrl));
    if (!address) {
      return undefined;
    }
    const zip = await CoreFile.readFile({ name: '', fullPath: CoreFile.removeBasePath(address) });

    // Its films may be larger than the memory of a phone.
    const unpacked = await CoreFile.writeTemporarily('content', await unpack(zip));

    return {
      files: await openUnpacked(await CoreFile.readFile(unpacked)),
      close: () => CoreFile.removeTemporaryFile(unpacked),
    };
  }

  private async isQuicklyLoaded(siteId: string, fileurl: string): Promise<boolean> {
    if (!CoreNetwork.isOnline()) {
      return false;
    }
    const size = CorePluginFileDelegate.getFileSize({ fileurl }, siteId);

    return CoreFilepool.shouldDownload(await CoreUtils.ignoreErrors(size, Infinity));
  }
}

export const CoreH5P = makeSingleton(CoreH5PProvider);

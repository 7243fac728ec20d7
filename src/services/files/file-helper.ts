import { Injectable } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { makeSingleton } from '@/platform/singleton';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import type { SiteFile } from '@/services/sites/protocol.contract';
import { CoreSites } from '@/services/sites/sites';
import { escapeMarkup } from '@/services/text/typed-text';
import { CoreUrl } from '@/services/text/url';
import { type CoreLocalFile, CoreUtils, type OpenFileAction } from '@/services/util/utils';
import { DownloadStatus } from './download-status';
import { nameOfFile } from './file-lists';
import { type CoreDownloadableFile, CoreFilepool } from './filepool';
import { CoreMimetypeUtils } from './mimetype-utils';
import { draftfilePairs, hidePluginfiles, replaceAddresses, showPluginfiles } from './text-files';

/** A file as a site lists it, maybe kept on this device until unsent work with it goes out. */
export type CoreSiteFile = CoreDownloadableFile & { offline?: boolean };

/** The files of lists and forms: some are on a site, some on this device. */
export type CoreFormFile = CoreSiteFile | CoreLocalFile;

/** Files of sites: their names and addresses, opening them, and naming them in texts that people edit. */
@Injectable({ providedIn: 'root' })
export class CoreFileHelperProvider {
  getFileUrl(file: CoreDownloadableFile): string {
    return file.fileurl;
  }

  /** The name of a site's file: as it is listed, else from its address. */
  getFilenameFromPath(file: Partial<SiteFile>): string | undefined {
    return nameOfFile(file) || undefined;
  }

  /** When the file last changed on the site, in seconds; 0 when the site doesn't tell. */
  getFileTimemodified(file: Partial<SiteFile>): number {
    return file.timemodified ?? 0;
  }

  // Opening.

  /** Whether only the site itself can show the file, as with documents that live in an online office. */
  shouldOpenInBrowser(file: Partial<SiteFile>): boolean {
    return !!file.mimetype?.startsWith('application/vnd.google-apps.');
  }

  /** Whether something on the device is known to open files of this type. */
  isOpenableInApp(file: CoreFormFile): boolean {
    const name = 'fullPath' in file ? file.name : this.getFilenameFromPath(file);

    return !!CoreMimetypeUtils.getMimeType(CoreMimetypeUtils.getFileExtension(name ?? ''));
  }

  /** Asks before a file of an unknown type is opened, or only downloaded. */
  async showConfirmOpenUnsupportedFile(onlyDownload: boolean, file: CoreFormFile): Promise<void> {
    const name = 'fullPath' in file ? file.name : this.getFilenameFromPath(file);
    await CoreDomUtils.showConfirm(
      Translate.instant('core.unknownfiletype', { $a: escapeMarkup(name ?? '') }),
      undefined,
      Translate.instant(onlyDownload ? 'core.download' : 'core.openfile'),
    );
  }

  /** Whether the system asks by itself with which app to open a file. Browsers don't. */
  defaultIsOpenWithPicker(): boolean {
    return false;
  }

  /**
   * Opens a site's file: the copy on this device, which is downloaded first when it is missing or old. With `isWanted`, it
   * then opens only if people still want it.
   */
  async downloadAndOpenFile(
    file: CoreSiteFile,
    component?: string,
    componentId?: string | number,
    siteId = CoreSites.getCurrentSiteId(),
    options: { iOSOpenFileAction?: OpenFileAction; isWanted?: () => Promise<boolean> } = {},
  ): Promise<void> {
    const { fileurl, filesize, timemodified = 0 } = file;
    if (CoreUrl.isLocalFileUrl(fileurl)) {
      // The site has it, but hasn't told of its copy yet.
      return CoreUtils.openFile(fileurl, options);
    }
    const isWanted = options.isWanted ?? (async () => true);
    if (
      this.shouldOpenInBrowser(file) ||
      !(await CoreFilepool.isFileDownloadable(siteId, fileurl, timemodified))
    ) {
      const address = await (await CoreSites.getSite(siteId)).getAutoLoginUrl(fileurl);
      return (await isWanted()) ? CoreUtils.openInBrowser(address) : undefined;
    }

    const status = await CoreFilepool.getFileStateByUrl(siteId, fileurl, timemodified);
    const isHere = status === DownloadStatus.DOWNLOADED;
    if (!isHere && !(status === DownloadStatus.OUTDATED && !CoreNetwork.isOnline())) {
      await CoreFilepool.addToQueueByUrl(siteId, fileurl, component, componentId, {
        timemodified,
        filesize,
      });
      const fileUrl = CoreUrl.removeUrlParts(fileurl, ['query', 'fragment']);
      void CoreAnalytics.logEvent({ type: CoreAnalyticsEventType.DOWNLOAD_FILE, fileUrl });
    }
    const address = await CoreFilepool.getInternalUrlByUrl(siteId, fileurl);
    if (await isWanted()) {
      await CoreUtils.openFile(address, options);
    }
  }

  // Texts that people edit. Sites store their files' addresses in a form that can't be shown.

  /** Turns the placeholders of a stored text into addresses that can be shown. */
  replacePluginfileUrls(html: string, files: CoreDownloadableFile[]): string {
    return showPluginfiles(html, files);
  }

  /** Turns them back, exactly as they were. */
  restorePluginfileUrls(html: string, files: CoreDownloadableFile[]): string {
    return hidePluginfiles(html, files);
  }

  /** The same for a text that the site has prepared for editing, with its files in a draft area. */
  replaceDraftfileUrls(
    siteUrl: string,
    html: string,
    files: CoreDownloadableFile[],
  ): { text: string } {
    return { text: replaceAddresses(html, draftfilePairs(siteUrl, html, files)) };
  }

  /** Turns them back into what the text held before it was edited. */
  restoreDraftfileUrls(
    siteUrl: string,
    html: string,
    uneditedHtml: string,
    files: CoreDownloadableFile[],
  ): string {
    const pairs = draftfilePairs(siteUrl, uneditedHtml, files);

    return replaceAddresses(
      html,
      pairs.map(([draftUrl, fileUrl]) => [fileUrl, draftUrl]),
    );
  }
}

export const CoreFileHelper = makeSingleton(CoreFileHelperProvider);

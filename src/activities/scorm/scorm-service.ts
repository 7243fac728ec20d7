import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import type { DownloadStatus } from '@/services/files/download-status';
import { CoreFilepool, type CoreFileProgress } from '@/services/files/filepool';
import type { UnpackedFiles } from '@/services/files/unpacked-file';
import { CorePackages } from '@/services/packages/packages';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { AddonModScormSiteRecord, AddonModScormSiteUserData } from './scorm.contract';

/** The path of packages in a site: "mod_scorm/2/1700". */
export const ADDON_MOD_SCORM_PAGE_NAME = 'mod_scorm';
/** The owner of the files, stored answers and unsent work of packages. */
export const ADDON_MOD_SCORM_COMPONENT = 'mod_scorm';

export type AddonModScormRecord = AddonModScormSiteRecord;

/** Packages of lessons that keep to SCORM 1.2, as the site has them. */
@Injectable({ providedIn: 'root' })
export class AddonModScormProvider extends CoreActivityProviderBase {
  readonly modName = 'scorm';

  /** A package with its parts, and the person's attempts. */
  readonly getScorm = this.reader('mod_scorm_get_scorm');

  /** What the site has of an attempt; without a key, what a new one begins with. */
  async getScormUserData(
    cmId: number,
    scormid: number,
    attemptkey?: string,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModScormSiteUserData[]> {
    const params = { scormid, ...(attemptkey && { attemptkey }) };
    const wsFunction = 'mod_scorm_get_scorm_user_data';

    return (await this.readActivity(cmId, wsFunction, params, options)).data;
  }

  /** Whether the app can play it. Others are there on the site. */
  isSupported({ version }: Pick<AddonModScormRecord, 'version'>): boolean {
    return CorePackages.isAvailable() && version.toUpperCase() === 'SCORM_1.2';
  }

  /** Whether the list of contents shows beside the content. */
  displayTocInPlayer({ displaytoc }: Pick<AddonModScormRecord, 'displaytoc'>): boolean {
    return displaytoc;
  }

  /** How much of the package's files is here. */
  getFilesStatus(scorm: AddonModScormRecord, siteId: string): Promise<DownloadStatus> {
    return CoreFilepool.getUnpackedState(siteId, fileOf(scorm));
  }

  /** Downloads the package's files, unless they are here and current. */
  async downloadFiles(
    scorm: AddonModScormRecord,
    siteId: string,
    onProgress?: (progress: CoreFileProgress) => void,
  ): Promise<void> {
    const { component } = this;
    await CoreFilepool.addUnpackedToQueue(siteId, fileOf(scorm), component, scorm.cmid, onProgress);
  }

  /** The package's files by their paths. Fails when they aren't here. */
  openFiles({ packageurl }: AddonModScormRecord, siteId: string): Promise<UnpackedFiles> {
    return CoreFilepool.openUnpacked(siteId, packageurl);
  }

  async storeContent(
    { id: cmId }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
  ): Promise<string[]> {
    const { siteId = CoreSites.getCurrentSiteId() } = options;
    const scorm = await this.getScorm(cmId, options);
    const last = scorm.attempts.at(-1);
    await Promise.all([
      this.getScormUserData(cmId, scorm.id, undefined, options),
      last && this.getScormUserData(cmId, scorm.id, last.key, options),
      this.isSupported(scorm) && this.downloadFiles(scorm, siteId),
    ]);

    return [];
  }

  async logLaunchSco(scormid: number, scoid: number, courseId: number): Promise<void> {
    await CoreCourseLogHelper.log('mod_scorm_view_sco', { scormid, scoid }, { courseId });
  }
}

export const AddonModScorm = makeSingleton(AddonModScormProvider);

const fileOf = ({ packageurl, packagesize }: AddonModScormRecord) => ({
  fileurl: packageurl,
  filesize: packagesize,
});

/*
 * Works out how much somebody may still upload, lets them choose files within that and adds the
 * result to their private files.
 */
import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreError } from '@/services/errors/errors';
import { CoreFileUploaderHelper } from '@/services/files/file-uploader-helper';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { AddonPrivateFiles } from './private-files';
import type { AddonPrivateFilesQuotaInfo } from './private-files.contract';

/** Adds files to people's own. */
@Injectable({ providedIn: 'root' })
export class AddonPrivateFilesHelperProvider {
  /** Lets somebody choose files that fit into the room that is left, and sends them. */
  async uploadPrivateFile(info?: AddonPrivateFilesQuotaInfo): Promise<void> {
    const site = CoreSites.getRequiredCurrentSite();
    const { userquota = 0, usermaxuploadfilesize = 0 } = site.getInfo() ?? {};
    // Without a quota or usage data there is no limit here. With a quota of 100 and 80 used, 20
    // are left.
    const room = userquota > 0 && info ? userquota - info.filesizewithoutreferences : Infinity;
    if (room <= 0) {
      throw new CoreError(Translate.instant('addon.privatefiles.noroom'));
    }
    // A missing or zero maximum size becomes -1, while room is always above zero at this point.
    const limits = { maxSize: usermaxuploadfilesize || -1, room };
    await CoreFileUploaderHelper.selectAndUploadFiles(limits, ({ itemid }) =>
      AddonPrivateFiles.addFiles(itemid, site.id),
    );
  }
}

export const AddonPrivateFilesHelper = makeSingleton(AddonPrivateFilesHelperProvider);

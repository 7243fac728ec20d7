import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreUtils } from '@/services/util/utils';
import { AddonPrivateFiles } from './private-files';
import type { AddonPrivateFilesQuotaInfo } from './private-files.contract';

/** What the person's own files take. Nothing where there is no limit, or while the site doesn't tell. */
export async function readUsage(
  options: CoreSitesCommonWSOptions,
): Promise<AddonPrivateFilesQuotaInfo | undefined> {
  return getQuota() > 0
    ? CoreUtils.ignoreErrors(AddonPrivateFiles.getPrivateFilesInfo(options))
    : undefined;
}

/** How much of the room is taken, as people read it. */
export function describeUsage(info?: AddonPrivateFilesQuotaInfo) {
  return info?.filecount
    ? {
        used: CoreText.bytesToSize(info.filesizewithoutreferences, 1),
        total: CoreText.bytesToSize(getQuota(), 1),
      }
    : undefined;
}

const getQuota = () => CoreSites.getCurrentSite()?.getInfo()?.userquota ?? 0;

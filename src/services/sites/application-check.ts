import { CoreConstants } from '@/services/constants';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreSilentError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreApp } from '@/services/navigation/app';
import type { CoreSitePublicConfigRecord } from './public-config.contract';
import { compareVersions } from './releases';

/** Fails, after a notice, when the site wants a newer version of the app than this one. */
export async function checkApplication(config?: CoreSitePublicConfigRecord): Promise<void> {
  const { versionname, appstores = {} } = CoreConstants.CONFIG;
  const minimum = config?.tool_mobile_minimumversion;
  if (!minimum || compareVersions(versionname, minimum) >= 0) {
    return;
  }

  await CoreDomUtils.showDownloadAppNoticeModal(
    Translate.instant('core.appoutdated', { site: config.sitename, version: minimum }),
    CoreApp.getAppStoreUrl(appstores),
  );
  throw new CoreSilentError(`The site wants version ${minimum} of the app`);
}

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreUrl } from '@/services/text/url';
import { CoreLoginHelper } from '../login-helper';

/** Fails when the app isn't for this site. */
export async function requireAllowed(siteUrl: string): Promise<void> {
  if (!(await CoreLoginHelper.isSiteUrlAllowed(siteUrl))) {
    throw new CoreError(Translate.instant('core.errorurlschemeinvalidsite'));
  }
}

/** Compared with the protocol: without protection, anybody in the network can answer for a site. */
export function isOfCurrentAccount(siteUrl: string, userId: number): boolean {
  const current = CoreSites.getCurrentSite();

  return current?.getURL() === siteUrl && current.getUserId() === userId;
}

export async function askForAccount(siteUrl: string, fullname: string): Promise<void> {
  const names = { site: nameOf(siteUrl), fullname: CoreText.cleanTags(fullname) };
  await ask(Translate.instant('core.login.linkedaccount', names));
}

/** Fails when people don't want to. */
export async function ask(question: string): Promise<void> {
  await CoreDomUtils.showConfirm(question, undefined, Translate.instant('core.continue'));
}

/** People know a site by its address, which nobody else can give theirs. */
export function nameOf(siteUrl: string): string {
  const { host, pathname } = new URL(CoreUrl.formatURL(siteUrl));

  return host + pathname.replace(/\/$/, '');
}

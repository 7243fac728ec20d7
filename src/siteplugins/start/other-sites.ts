import { CoreStorage } from '@/services/config/storage';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { getStoredSites } from '@/services/sites/stored-sites';
import { findFixedSite } from '@/services/sites/unauthenticated-site';
import { CoreUrl } from '@/services/text/url';
import { waitForCalm } from './script-permission';

/** Lies with the account that was asked, and goes with it. It holds for all accounts of its site. */
const ANSWER = 'CoreSitePluginsBesideOtherSites';

/**
 * Whether the plug-ins of a site may run on this device: they could read the tokens of accounts at other sites. People are
 * asked once, and not about sites that the app's configuration names.
 */
export async function mayRunBesideOtherSites(site: CoreSite): Promise<boolean> {
  if (findFixedSite(site.getURL())) {
    return true;
  }
  const accounts = await getStoredSites();
  const isOfSite = ({ siteUrl }: { siteUrl: string }) =>
    CoreUrl.sameDomainAndPath(siteUrl, site.getURL());
  if (accounts.every((account) => isOfSite(account) || account.signedOut)) {
    return true;
  }

  const answers = await Promise.all(
    accounts.filter(isOfSite).map((account) => CoreStorage.forSite(account).get<boolean>(ANSWER)),
  );
  const known = answers.find((answer) => answer !== null);

  return known ?? (await ask(site)) ?? false;
}

/** Answers nothing when the question went away unanswered: it comes again at the next start. */
async function ask(site: CoreSite): Promise<boolean | undefined> {
  await waitForCalm(site.id);
  if (!CoreSites.isCurrentSite(site.id)) {
    return undefined;
  }
  const { host, pathname } = new URL(site.getURL());
  let answer: boolean | undefined;
  const choose = (text: string, value: boolean) => ({
    text: Translate.instant(text),
    handler: () => {
      answer = value;
    },
  });
  const alert = await CoreDomUtils.showAlertWithOptions({
    header: Translate.instant('core.siteplugins.besideothersheader'),
    message: Translate.instant('core.siteplugins.besideothers', {
      site: host + pathname.replace(/\/$/, ''),
    }),
    buttons: [
      { ...choose('core.siteplugins.dontallow', false), role: 'cancel' },
      choose('core.siteplugins.allow', true),
    ],
  });
  await alert.onDidDismiss();
  if (answer !== undefined) {
    await CoreStorage.forSite(site).set(ANSWER, answer);
  }

  return answer;
}

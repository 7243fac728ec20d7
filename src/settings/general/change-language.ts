import { CoreConstants } from '@/services/constants';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import { CoreLang } from '@/services/lang/lang';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';

/** Whoever doesn't understand the new language waits or taps the word that they do understand. */
const PATIENCE = 10_000;

/**
 * Switches the app to another language and lets people take that back, with a button in the former one. Answers the
 * language in force in the end.
 */
export async function changeLanguage(chosen: string): Promise<string> {
  const former = await CoreLang.getCurrentLanguage();
  if (chosen === former) {
    return former;
  }

  const cancel = Translate.instant('core.cancel');
  try {
    await CoreLang.changeCurrentLanguage(chosen);
  } catch (error) {
    await CoreDomUtils.showErrorModalDefault(error, 'core.settings.errorchangelanguage', true);
    return former;
  }
  if (!(await isKept(chosen, cancel))) {
    await CoreLang.changeCurrentLanguage(former);
    return former;
  }
  await rebuildScreens(chosen);

  return chosen;
}

async function isKept(language: string, cancel: string): Promise<boolean> {
  const { promise, resolve } = Promise.withResolvers<boolean>();
  const name = CoreConstants.CONFIG.languages[language];
  const alert = await CoreDomUtils.showAlertWithOptions({
    message: Translate.instant('core.settings.changelanguagealert'),
    buttons: [
      { text: cancel, role: 'cancel', handler: () => resolve(false) },
      {
        text: Translate.instant('core.settings.changelanguage', { $a: name }),
        cssClass: 'timed-button',
        handler: () => resolve(true),
      },
    ],
  });
  const timer = setTimeout(() => {
    void alert.dismiss();
    resolve(true);
  }, PATIENCE);

  return promise.finally(() => clearTimeout(timer));
}

/** What sites have answered is in the former language, and so is what screens have made of it. */
async function rebuildScreens(language: string): Promise<void> {
  const sites = await CoreUtils.ignoreErrors(CoreSites.getSitesInstances(), []);
  await CoreUtils.allPromisesIgnoringErrors(sites.map((site) => site.invalidateWsCache()));
  CoreEvents.trigger(CoreEvents.LANGUAGE_CHANGED, language);
  // The names of the sites, in the list of accounts too.
  const signedIn = sites.filter((site) => !site.isLoggedOut());
  void CoreUtils.allPromisesIgnoringErrors(signedIn.map(({ id }) => CoreSites.updateSiteInfo(id)));
  // Without an account there is little to rebuild, and the screen below may hold a half-typed address or name.
  if (CoreSites.isLoggedIn()) {
    await CoreNavigator.navigate('/reload', { reset: true });
  }
}

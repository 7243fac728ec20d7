import { mayRunScripts } from '@/platform/script-policy';
import { hasUnsavedInput, restart, waitForUnsavedInput } from '@/platform/unsaved-input';
import { isWorkerAllowed } from '@/platform/worker-permission';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';

/*
 * The policy of the app's page forbids running a text as code, which scripts and markup of plug-ins both need. While the
 * cache of this name exists, the service worker serves the page with a policy that allows it. A page keeps the policy with
 * which it came, so that a change takes a new start.
 */
const NOTE = 'site-plugins';
/** In the session's storage while the page starts anew: the policy that it is to get. */
const EXPECTED = 'expects-scripts';
/** For so long nothing has to happen on the screen before the page is given up. In milliseconds. */
const CALM = 300;

/** A new start that has changed nothing isn't tried again. */
const isPolicyFixed = sessionStorage.getItem(EXPECTED) === String(!mayRunScripts());
sessionStorage.removeItem(EXPECTED);

/** The account whose scripts this page has run. What they have begun goes on until the page ends. */
let scriptsOwner: string | undefined;

export class CoreScriptsForbiddenError extends CoreError {}

/** Fails with the reason, unless plug-ins can run. */
export async function requireScripts(): Promise<void> {
  if (!mayRunScripts()) {
    const reason = (await canChangePolicy()) ? 'needsrestart' : 'needsworker';
    throw new CoreScriptsForbiddenError(Translate.instant(`core.siteplugins.${reason}`));
  }
}

/**
 * Nobody is signed in: the next start forbids scripts. Where somebody has signed out for good, that start comes as soon as the
 * login shows, unless the next person is quicker. Those on their way to another account get it there.
 */
export async function endScriptPermission(): Promise<void> {
  let isInUse = false;
  for (const name of ['pointerdown', 'keydown', 'input']) {
    document.addEventListener(name, () => (isInUse = true), { capture: true, once: true });
  }
  await globalThis.caches?.delete(NOTE);
  if (!scriptsOwner || !(await canChangePolicy())) {
    return;
  }

  while (!CoreSites.getCurrentSite() && !CoreNavigator.getCurrentPath().startsWith('/login/')) {
    await CoreWait.wait(CALM / 10);
  }
  await CoreNavigator.waitForNavigation();
  const owner = await CoreUtils.ignoreErrors(CoreSites.getSite(scriptsOwner));
  if ((!owner || owner.isLoggedOut()) && !CoreSites.getCurrentSite() && !isInUse && !isBusy()) {
    location.reload();
  }
}

/**
 * Gives the account a page with the policy that it needs, and without the scripts of another account. Where that takes a new
 * start, it waits until people have arrived somewhere, and until nothing unsaved is open.
 */
export async function setScriptPermission(siteId: string, isNeeded: boolean): Promise<void> {
  const hasForeignScripts = !!scriptsOwner && scriptsOwner !== siteId;
  if (isNeeded && mayRunScripts()) {
    scriptsOwner ??= siteId;
  }
  if (!(await canChangePolicy()) || !CoreSites.isCurrentSite(siteId)) {
    return;
  }

  await (isNeeded ? caches.open(NOTE) : caches.delete(NOTE));
  const { active } = await navigator.serviceWorker.ready;
  if (isNeeded) {
    active?.postMessage({ needsPlugins: true });
  }
  if (hasForeignScripts || isNeeded !== mayRunScripts()) {
    await waitForCalm(siteId);
    await restart(() => {
      if (CoreSites.isCurrentSite(siteId)) {
        sessionStorage.setItem(EXPECTED, String(isNeeded));
        location.reload();
      }
    });
  }
}

async function canChangePolicy(): Promise<boolean> {
  return (
    !isPolicyFixed && (await isWorkerAllowed) && !!(await navigator.serviceWorker.getRegistration())
  );
}

/** A login leads on from page to page and may ask something, and so does saving a form. */
export async function waitForCalm(siteId: string): Promise<void> {
  while (CoreSites.isCurrentSite(siteId)) {
    await waitForUnsavedInput();
    const path = CoreNavigator.getCurrentPath();
    await CoreWait.wait(CALM);
    await CoreNavigator.waitForNavigation();
    const hasArrived =
      path === CoreNavigator.getCurrentPath() && !!CoreNavigator.getCurrentMainMenuTab();
    if (hasArrived && !isBusy()) {
      return;
    }
  }
}

/** At a first visit the service worker may take its time, and people are in the midst of something by then. */
function isBusy(): boolean {
  return (
    hasUnsavedInput() ||
    !!document.querySelector('dialog[open], :is(ion-modal, ion-popover):not(.overlay-hidden)') ||
    !!document.querySelector<HTMLInputElement>(':is(input, textarea):read-write:focus')?.value ||
    document.activeElement instanceof HTMLIFrameElement ||
    [...document.querySelectorAll<HTMLMediaElement>('audio, video')].some(({ paused }) => !paused)
  );
}

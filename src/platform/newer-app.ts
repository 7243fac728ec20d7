import { restart } from './unsaved-input';

/** Has given this page its version of the app. The next one has another. */
const worker = navigator.serviceWorker?.controller;

/** Names the version that has tried to load another one. */
const TRIED = 'newer-app';

/**
 * For when another tab runs a newer version of the app, and has changed the databases for it: this page loads that one, too, as
 * soon as all is saved that somebody has typed here. While it would only get its own version again, it goes on.
 */
export async function loadNewerApp(): Promise<void> {
  const isThere = worker
    ? worker !== navigator.serviceWorker.controller
    : sessionStorage.getItem(TRIED) !== import.meta.url;
  if (isThere) {
    await restart(() => {
      sessionStorage.setItem(TRIED, import.meta.url);
      location.reload();
    });
  }
}

/**
 * Whether a part of the app that couldn't be loaded comes only once the page is loaded anew, and why. Without a service worker,
 * each part loads when somebody opens it: the web server may have another version by now, which lacks it. And Firefox never asks
 * again for what it couldn't have once, such as in a tunnel.
 */
export async function whyLoadAgain(): Promise<'updated' | 'failed' | undefined> {
  const script = await readServedScript();
  if (script && script !== mainScriptOf(document)) {
    return 'updated';
  }

  return script && asksOnce() ? 'failed' : undefined;
}

/** Whether work in the background may load its code now: Firefox has to be sure that it comes, since it never asks again. */
export async function mayLoadParts(): Promise<boolean> {
  return !asksOnce() || !!navigator.serviceWorker?.controller || !!(await readServedScript());
}

const asksOnce = () => navigator.userAgent.includes('Firefox/');

/** Names the main script of the version that the web server has. Nothing when it can't be reached. */
async function readServedScript(): Promise<string | null | undefined> {
  const options: RequestInit = { cache: 'no-cache', signal: AbortSignal.timeout(3000) };
  const page = await fetch(document.baseURI, options)
    .then((response) => response.text())
    .catch(() => '');

  return mainScriptOf(new DOMParser().parseFromString(page, 'text/html'));
}

/** Its name changes with every version. */
const mainScriptOf = (page: Document) =>
  page.querySelector('script[type=module][src*=main]')?.getAttribute('src');

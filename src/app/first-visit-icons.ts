import { askedPictures, loadedPictures } from './icons';

/**
 * On a first visit the service worker takes a while to store the app, and sees nothing of what the page loads meanwhile. The
 * connection may end before, and the kit never asks twice for a picture that it didn't get.
 */
export async function keepIconsOfFirstVisit(): Promise<void> {
  const workers = navigator.serviceWorker as ServiceWorkerContainer | undefined;
  if (workers?.controller) {
    return;
  }
  workers?.addEventListener('controllerchange', storeShownIcons, { once: true });

  const response = await fetch('assets/icon-set.json');
  const pictures = (await response.json()) as Record<string, string>;
  Object.entries(pictures).forEach(([path, markup]) => loadedPictures.set(path, markup));
}

/** Those that the site names aren't part of the app: the worker stores them when they pass through it. */
function storeShownIcons(): void {
  for (const path of askedPictures) {
    if (!loadedPictures.has(path)) {
      fetch(path).catch(() => undefined);
    }
  }
}

import { withoutUnsavedInput } from '@/platform/unsaved-input';

const HOUR = 3_600_000;

/**
 * Starts the worker that lets the app run offline and serves downloaded files, and brings updates of the app:
 * at start, and later while nobody looks at the page. They wait as long as a tab holds unsaved input.
 */
export async function registerServiceWorker(): Promise<void> {
  const workers = navigator.serviceWorker;
  if (!workers) {
    return;
  }

  if (workers.controller) {
    // A new version takes over all tabs at once. The first visit has nothing to replace.
    workers.addEventListener('controllerchange', () => location.reload());
  }

  const registration = await workers.register('sw.js', { updateViaCache: 'none' });
  if (!workers.controller) {
    // After a hard reload the page would otherwise do without its downloaded files.
    registration.active?.postMessage('claim');
  }

  await useWaitingVersion(registration);
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) {
      void useWaitingVersion(registration);
    }
  });
  setInterval(() => registration.update().catch(() => undefined), HOUR);
}

async function useWaitingVersion(registration: ServiceWorkerRegistration): Promise<void> {
  const { waiting } = registration;
  if (!waiting) {
    return;
  }

  await withoutUnsavedInput(async () => {
    waiting.postMessage('update');
    // The page is reloaded as soon as the new version has taken over.
    await new Promise((resolve) => waiting.addEventListener('statechange', resolve));
  });
}

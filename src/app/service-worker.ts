import { withoutUnsavedInput } from '@/platform/unsaved-input';
import { noteWorkerPermission } from '@/platform/worker-permission';

const HOUR = 3_600_000;
const MINUTE = 60_000;

/**
 * Starts the worker that lets the app run offline and serves downloaded files. It also brings updates of the app:
 * they show the next time that the app is opened. A page that stays open changes while nobody looks at it for long.
 */
export async function registerServiceWorker(): Promise<void> {
  const workers = navigator.serviceWorker;
  if (!workers) {
    return;
  }

  if (workers.controller) {
    workers.addEventListener('controllerchange', reloadWhenLeftAlone, { once: true });
  }

  const register = () => workers.register('sw.js', { updateViaCache: 'none' });
  if (!workers.controller) {
    goOnStoring(register);
  }
  setInterval(async () => {
    const current = await workers.getRegistration();
    await current?.update().catch(() => undefined);
  }, HOUR);
  const registration = await register().catch((error) => {
    noteWorkerPermission(false);
    throw error;
  });
  noteWorkerPermission(true);
  // Has the worker serve this page also after a hard reload. The script tells which version of the app this is.
  registration.active?.postMessage({ startedFrom: import.meta.url });
}

/**
 * The connection may end before all of the app is stored. Browsers give up a first worker then: another one goes on where it
 * stopped, when the connection is back or after a while. The pauses get longer, since something else may be in the way.
 */
function goOnStoring(register: () => Promise<ServiceWorkerRegistration>, wait = MINUTE): void {
  const goOn = async () => {
    removeEventListener('online', goOn);
    clearTimeout(timer);
    const registration = navigator.onLine && (await register().catch(() => undefined));
    if (!registration || !registration.active) {
      goOnStoring(register, Math.min(2 * wait, HOUR));
    }
  };
  const timer = setTimeout(goOn, wait);
  addEventListener('online', goOn);
}

function reloadWhenLeftAlone(): void {
  let timer: ReturnType<typeof setTimeout>;
  const waitForLongAbsence = () => {
    clearTimeout(timer);
    if (document.hidden) {
      timer = setTimeout(() => withoutUnsavedInput(async () => location.reload()), HOUR / 2);
    }
  };

  document.addEventListener('visibilitychange', waitForLongAbsence);
  waitForLongAbsence();
}

/*
 * Private windows and the browsers of some companies allow no service worker. Without one, nothing shows the files of this
 * device. In a file of its own, since it is part of the first script.
 */
const { promise, resolve } = Promise.withResolvers<boolean>();

/** Known soon after the start. */
export const isWorkerAllowed = promise;

export const noteWorkerPermission = resolve;

if (!navigator.serviceWorker) {
  resolve(false);
}

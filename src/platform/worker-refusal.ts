/*
 * Private windows and the browsers of some companies allow no service worker. Without one, nothing shows the files of this
 * device. In a file of its own, since it is part of the first script.
 */
let isRefused = !navigator.serviceWorker;

export function noteWorkerRefusal(): void {
  isRefused = true;
}

export const isWorkerRefused = () => isRefused;

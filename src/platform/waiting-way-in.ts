/** Where `public/open.js` leaves an address for the app that it starts. */
const WAITING = 'way-in';

/** Whether the app was started to open an address of its own scheme. */
export function isOpenedFromOutside(): boolean {
  return sessionStorage.getItem(WAITING) !== null;
}

export function takeWaitingAddress(): string | undefined {
  const address = sessionStorage.getItem(WAITING) ?? undefined;
  sessionStorage.removeItem(WAITING);

  return address;
}

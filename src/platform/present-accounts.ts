const NAME = 'present-accounts';

/** Tells all tabs which accounts nobody has signed out of. */
export function tellPresentAccounts(ids: string[]): void {
  try {
    localStorage.setItem(NAME, JSON.stringify(ids));
  } catch {
    // Without room for it, nobody must be taken for signed out.
    localStorage.removeItem(NAME);
  }
}

/** Calls back with what another tab has told so. A tab that was asleep learns of it when it wakes up. */
export function watchPresentAccounts(look: (ids: string[]) => void): void {
  const read = () => {
    const ids = localStorage.getItem(NAME);
    if (ids) {
      look(JSON.parse(ids) as string[]);
    }
  };
  addEventListener('storage', ({ key }) => key === NAME && read());
  addEventListener('pageshow', read);
  document.addEventListener('visibilitychange', read);
}

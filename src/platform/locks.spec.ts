import { cleanIfUnused, holdLock, isLocked } from './locks';
import { beginTurn, endTurn } from './tab-turn';

/** Plays the browser's locks for several tabs, as far as nobody waits for them. */
class Locks {
  private readonly held: { name: string }[] = [];

  async request(name: string, _: LockOptions, task: (lock: object | null) => unknown) {
    const isTaken = this.held.some((lock) => lock.name === name);
    const lock = { name };
    this.held.push(lock);
    try {
      return await task(isTaken ? null : lock);
    } finally {
      this.held.splice(this.held.indexOf(lock), 1);
    }
  }

  query = async () => ({ held: this.held });
}

let tab: { locks: Locks; standalone?: boolean };

beforeEach(() => {
  tab = { locks: new Locks() };
  vi.stubGlobal('navigator', tab);
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  beginTurn();
});

/** Others hear of it a moment later. */
const isHeld = async () => {
  await new Promise((resolve) => setTimeout(resolve));
  return isLocked('forum 3');
};

it('holds up nobody by a cleaning that waits for the databases, and tells it that others were there', async () => {
  const { promise: answer, resolve } = Promise.withResolvers<void>();
  const removing = vi.fn();
  const cleaning = cleanIfUnused('forum 3', async (turn) => {
    await answer;
    removing(turn.aborted);
  });
  expect(await isHeld()).toBe(true);
  endTurn();
  await cleaning;
  expect(await isHeld()).toBe(false);

  beginTurn();
  resolve();
  await vi.waitFor(() => expect(removing).toHaveBeenCalledWith(true));
});

it.each([
  ['is left', undefined, ['pagehide', 'pageshow'], false],
  ['is hidden on an iPhone', false, ['visibilitychange', 'visibilitychange'], false],
  ['is hidden elsewhere', undefined, ['visibilitychange', 'visibilitychange'], true],
])('says what somebody works on; when the page %s: %s', async (_, standalone, events, isKept) => {
  if (standalone !== undefined) {
    tab.standalone = standalone;
  }
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  const release = holdLock('forum 3');
  expect(await isHeld()).toBe(true);
  document.dispatchEvent(new Event(events[0], { bubbles: true }));
  expect(await isHeld()).toBe(isKept);
  hidden.mockReturnValue(false);
  document.dispatchEvent(new Event(events[1], { bubbles: true }));
  expect(await isHeld()).toBe(true);
  release();
  expect(await isHeld()).toBe(false);
});

import { CoreEndlessScriptError, runScript } from './run-script';

describe('A script of a plug-in', () => {
  const notes = () => Object.keys(localStorage).filter((key) => key.includes('Script'));
  const nextTask = () => new Promise((resolve) => setTimeout(resolve));

  beforeEach(() => localStorage.clear());
  afterEach(() => vi.restoreAllMocks());

  it('runs no more after it has kept a page busy until its end, unless somebody wants to try again', async () => {
    runScript('return 1', {});
    // As if the page had ended here.
    const [[note, begun]] = Object.entries(localStorage) as [string, string][];
    await nextTask();
    expect(notes()).toEqual([]);
    localStorage.setItem(note, String(Number(begun) - 5000));

    expect(runScript('return 2', {})).toBe(2);
    let error: unknown;
    try {
      runScript('return 1', {});
    } catch (reason) {
      error = reason;
    }
    expect(error).toBeInstanceOf(CoreEndlessScriptError);
    (error as CoreEndlessScriptError).forget();
    expect(runScript('return 1', {})).toBe(1);
  });

  it('runs again when somebody has left the page before its next task', () => {
    runScript('return 1', {});
    expect(notes()).toHaveLength(1);
    window.dispatchEvent(new Event('pagehide'));
    expect(notes()).toEqual([]);
  });

  it('runs in several views at once, and without a storage', () => {
    expect([
      runScript('return 1', {}),
      runScript('return 2', {}),
      runScript('return 1', {}),
    ]).toEqual([1, 2, 1]);
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new Error('full');
    });
    expect(runScript('return 3', {})).toBe(3);
  });
});

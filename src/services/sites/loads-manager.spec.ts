import { Subject } from 'rxjs';

import { CoreLoadsManager } from './loads-manager';

describe('CoreLoadsManager', () => {
  let manager: CoreLoadsManager;
  let refreshes: number;

  beforeEach(() => {
    manager = new CoreLoadsManager();
    refreshes = 0;
    manager.onRefreshPage.subscribe(() => refreshes++);
  });

  it('shows the first answers, and asks once for another load when newer ones came', async () => {
    const load = manager.startPageLoad({}, true);
    const [blocks, courses] = [new Subject<string>(), new Subject<string>()];
    const shown = [load.watchRequest(blocks), load.watchRequest(courses)];
    blocks.next('stored');
    courses.next('stored');
    expect(await Promise.all(shown)).toEqual(['stored', 'stored']);

    blocks.next('new');
    blocks.complete();
    expect(refreshes).toBe(0);
    courses.next('new');
    courses.complete();
    expect(refreshes).toBe(1);
    // The new answers are stored now; only a load that somebody asked for waits for the site.
    expect(manager.startPageLoad({}, false).getReadingStrategy()).toBeUndefined();
    expect(manager.startPageLoad({}, false).getReadingStrategy()).toEqual({
      askedSince: expect.any(Number),
    });
  });

  it('loads again when the site refuses what was shown, but not for a load that was overtaken', async () => {
    const request = new Subject<string>();
    const failing = manager.startPageLoad({}, true).watchRequest(request);
    request.error(new Error('offline'));
    await expect(failing).rejects.toThrow('offline');
    expect(refreshes).toBe(0);

    const [former, current] = [new Subject<string>(), new Subject<string>()];
    void manager.startPageLoad({}, true).watchRequest(former);
    void manager.startPageLoad({}, true).watchRequest(current);
    for (const answers of [former, current]) {
      answers.next('stored');
      answers.error(new Error('refused'));
    }
    expect(refreshes).toBe(1);
  });
});

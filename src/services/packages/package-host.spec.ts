import { PackageHost } from './package-host';

it('hands over the files of a zip one by one where the host is older than the app', async () => {
  const { origin } = location;
  const posted = vi.spyOn(window, 'postMessage').mockImplementation(() => {});
  const content = new Blob(['onetwo']);
  const shown = {
    files: new Map([['start.html', new Blob(['start'])]]),
    unpacked: { content, places: new Map([['two.html', [3, 6] as [number, number]]]) },
    start: 'start.html',
  };
  const show = async (news: object) => {
    const frame = { contentWindow: window } as unknown as HTMLIFrameElement;
    const host = new PackageHost('site1', `${origin}/`, () => frame);
    const data = { ready: true, saved: [], ...news };
    window.dispatchEvent(new MessageEvent('message', { source: window, origin, data }));
    await host.show(shown);
    host.end();

    return posted.mock.lastCall![0];
  };

  expect(await show({ findsUnpacked: true })).toMatchObject(shown);
  const { files, unpacked } = await show({});
  expect(unpacked).toBeUndefined();
  expect([...files.keys()]).toEqual(['two.html', 'start.html']);
  expect(files.get('two.html').size).toBe(3);
});

it('gives a host time that has said its first word, and none that keeps silent', async () => {
  vi.useFakeTimers();
  const { origin } = location;
  const frame = { contentWindow: window } as unknown as HTMLIFrameElement;
  const start = async (...messages: object[]) => {
    const host = new PackageHost('site1', `${origin}/`, () => frame);
    const outcome = host.ready.then(
      () => 'ready',
      () => 'failed',
    );
    for (const data of messages) {
      await vi.advanceTimersByTimeAsync(15_000);
      window.dispatchEvent(new MessageEvent('message', { source: window, origin, data }));
    }
    await vi.advanceTimersByTimeAsync(20_000);
    host.end();

    return Promise.race([outcome, Promise.resolve('waiting')]);
  };

  expect(await start({ starting: true }, { saved: [] }, { ready: true, saved: [] })).toBe('ready');
  expect(await start({ starting: true })).toBe('waiting');
  expect(await start()).toBe('failed');
  vi.useRealTimers();
});

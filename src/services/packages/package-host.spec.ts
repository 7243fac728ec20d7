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

import type { H5PSave } from './run';

afterEach(() => {
  vi.unstubAllGlobals();
  document.getElementById('content')?.remove();
});

it('makes one attempt of a content that tells its end twice, and a new one when somebody goes on', async () => {
  const saves: H5PSave[] = [];
  const on = vi.fn();
  const save = (value: H5PSave) => saves.push(value);
  document.body.append(Object.assign(document.createElement('div'), { id: 'content' }));
  vi.stubGlobal('parent', { packageHost: { data: { isKept: true }, save, tell: vi.fn() } });
  vi.stubGlobal('H5PStandalone', { H5P: Object });
  vi.stubGlobal('H5P', { externalDispatcher: { on }, instances: [{}] });
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe = vi.fn();
    },
  );
  await import('./run');
  await vi.waitFor(() => expect(on).toHaveBeenCalled());

  for (const verb of ['answered', 'completed', 'interacted', 'answered', 'completed', 'answered']) {
    const result = verb === 'interacted' ? undefined : {};
    on.mock.calls[0][1]({ data: { statement: { verb: { id: `verbs/${verb}` }, result } } });
  }

  expect(saves).toHaveLength(3);
  expect(new Set(saves.map(({ attempt }) => attempt)).size).toBe(3);
});

import type { CoreSite } from '@/services/sites/site';
import { download } from './download';

describe('A download', () => {
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  it('goes on after a long tunnel, and gives up when the connection stays away', async () => {
    vi.useFakeTimers();
    const size = 600_000;
    const half = new Uint8Array(size / 2);
    let isInTunnel = false;
    vi.stubGlobal('fetch', async (_: string, { headers }: RequestInit) => {
      if (isInTunnel) {
        throw new TypeError('Failed to fetch');
      }
      let isRead = false;
      const body = new ReadableStream({
        pull(stream) {
          if (isRead) {
            stream.error(new TypeError('network error'));
            return;
          }
          isRead = true;
          stream.enqueue(half);
          if (headers) {
            stream.close();
          }
        },
      });
      const range = headers && `bytes ${half.length}-${size - 1}/${size}`;
      return new Response(body, {
        headers: {
          etag: '"one"',
          'content-length': `${size}`,
          ...(range && { 'content-range': range }),
        },
      });
    });
    const load = async (tunnel: number) => {
      isInTunnel = false;
      const { signal } = new AbortController();
      const { content } = await download('https://a.example/film.mp4', {
        site: {} as CoreSite,
        signal,
      });
      const loading = new Response(content).blob().then(
        (blob) => blob.size,
        () => 'lost',
      );
      isInTunnel = true;
      await vi.advanceTimersByTimeAsync(tunnel);
      isInTunnel = false;
      await vi.advanceTimersByTimeAsync(10_000);
      return loading;
    };

    expect(await load(40_000)).toBe(size);
    expect(await load(90_000)).toBe('lost');
  });
});

import { isConnectionFailure, notReachedError } from '@/services/sites/failures';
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

  it.each([
    ['only sends whole files', true],
    // Safari takes an answer of unknown length for whole wherever it ends.
    ["doesn't tell their size", false],
  ])('goes on with a server that %s', async (_, tellsSize) => {
    vi.useFakeTimers();
    const file = Uint8Array.from({ length: 300_000 }, (_, index) => index % 251);
    const headers = {
      'content-type': 'video/mp4',
      'last-modified': 'today',
      ...(tellsSize && { 'content-length': `${file.length}` }),
    };
    let gaps = 0;
    vi.stubGlobal('fetch', async () => {
      const end = 100_000 * ++gaps;
      const pieces = [file.slice(0, 70_000), file.slice(70_000, end)];
      const body = new ReadableStream({
        pull(stream) {
          const piece = pieces.shift();
          if (piece) {
            stream.enqueue(piece);
          } else if (tellsSize && end < file.length) {
            stream.error(new TypeError('network error'));
          } else {
            stream.close();
          }
        },
      });
      return new Response(body, { headers });
    });
    const { signal } = new AbortController();
    const { content } = await download('https://a.example/film.mp4', {
      site: {} as CoreSite,
      signal,
      size: file.length,
    });
    // As Safari writes it: all the memory that a piece is a part of.
    const written: Uint8Array[] = [];
    const write = (piece: Uint8Array) => void written.push(new Uint8Array(piece.buffer));
    const loading = (content as ReadableStream).pipeTo(new WritableStream({ write }));
    await vi.advanceTimersByTimeAsync(10_000);
    await loading;
    expect(Uint8Array.from(written.flatMap((piece) => [...piece]))).toEqual(file);
  });

  it.each([
    ['is smaller by now than the site has listed', 'application/pdf', 400_000, false],
    ['is smaller than listed, where the server sends ranges', 'application/pdf', 400_000, true],
    ['comes as a plain text, since the site doesn’t know its type', 'text/plain', 300_000, false],
  ])('takes a file that %s, when no size comes with it', async (_, type, size, hasRanges) => {
    vi.useFakeTimers();
    const headers = { 'content-type': type, 'last-modified': 'today' };
    const noMore = { status: 416, headers: { ...headers, 'content-range': 'bytes */300000' } };
    vi.stubGlobal('fetch', async (_url: string, { headers: range }: RequestInit) =>
      range && hasRanges
        ? new Response('No such range', noMore)
        : new Response(new Uint8Array(300_000), { headers }),
    );
    const site = { getPublicConfig: async () => ({}) } as unknown as CoreSite;
    const { signal } = new AbortController();
    const loading = download('https://a.example/pluginfile/1/a.odt', { site, signal, size }).then(
      ({ content }) => new Response(content).blob(),
    );
    await vi.advanceTimersByTimeAsync(5000);
    expect((await loading).size).toBe(300_000);
  });

  it('never takes for whole what ends before the size that the server tells', async () => {
    vi.useFakeTimers();
    const headers = { 'last-modified': 'today', 'content-length': '600000' };
    vi.stubGlobal('fetch', async () => new Response(new Uint8Array(300_000), { headers }));
    const options = { site: {} as CoreSite, signal: new AbortController().signal };
    const { content } = await download('https://a.example/film.mp4', options);
    const loading = expect(new Response(content).blob()).rejects.toThrow();
    await vi.advanceTimersByTimeAsync(100_000);
    await loading;
  });

  it('waits for a small file that shares a slow line with many others', async () => {
    vi.useFakeTimers();
    const pieces = ['Many files ', 'share ', 'a slow line'];
    const size = pieces.join('').length;
    vi.stubGlobal('fetch', async () => {
      const body = new ReadableStream({
        async pull(stream) {
          await new Promise((resolve) => setTimeout(resolve, 40_000));
          const piece = pieces.shift();
          if (piece) {
            stream.enqueue(new TextEncoder().encode(piece));
          } else {
            stream.close();
          }
        },
      });
      return new Response(body, { headers: { 'content-length': `${size}` } });
    });
    const { signal } = new AbortController();
    const loading = download('https://a.example/a.txt', { site: {} as CoreSite, signal, size });
    await vi.advanceTimersByTimeAsync(200_000);
    expect(await ((await loading).content as Blob).text()).toBe('Many files share a slow line');
  });

  it.each([
    ['notes.pdf', 'application/pdf', 'The notes', undefined, 'The notes'],
    // Some sites call every text a page, or have changed their own.
    ['notes.csv', 'text/html', 'a,b', undefined, 'a,b'],
    ['index.html', 'text/html', '<p>New</p>', 100, '<p>New</p>'],
    ['index.html', 'text/html', 'Redirected', 100, 'not reached'],
    ['notes.pdf', 'text/html', 'The notes', 9, 'The notes'],
    ['notes.pdf', 'text/html', 'Sign in', undefined, 'not reached'],
    ['notes.docx', 'text/html', 'Sign in', undefined, 'not reached'],
    ['notes.odt', 'text/html', 'Sign in', undefined, 'not reached'],
    ['notes.odt', 'text/plain', 'The notes', undefined, 'The notes'],
    ['notes.odt', 'text/plain', 'Blocked', 9, 'not reached'],
    ['notes.rtf', 'text/rtf', 'Changed', 9, 'Changed'],
    ['notes.txt', 'application/json', '{"error":"busy"}', 9, 'not reached'],
    ['notes.txt', 'text/html', 'Sign in', 9, 'not reached'],
    ['notes.pdf', 'application/pdf', '', 9, 'not reached'],
  ])('takes what the site has for %s (%s: %s)', async (name, type, body, size, expected) => {
    // Until somebody has signed in there, the network of a train answers for all others.
    let isSignedIn = false;
    const getPublicConfig = async () => {
      if (!isSignedIn) {
        throw notReachedError();
      }
    };
    vi.stubGlobal('fetch', async () => {
      const [text, kind] = isSignedIn ? [body, type] : ['Welcome aboard!', 'text/html'];
      const response = new Response(text, {
        headers: { 'content-type': kind, 'content-length': `${text.length}` },
      });
      vi.spyOn(response, 'redirected', 'get').mockReturnValue(text === 'Redirected');
      return response;
    });
    const load = () =>
      download(`https://a.example/pluginfile/1/${name}`, {
        site: { getPublicConfig } as unknown as CoreSite,
        signal: new AbortController().signal,
        size,
      }).then(
        ({ content }) => (content as Blob).text(),
        (error) => (isConnectionFailure(error) ? 'not reached' : error),
      );

    expect(await load()).toBe('not reached');
    isSignedIn = true;
    expect(await load()).toBe(expected);
  });
});

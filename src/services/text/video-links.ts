import { parseUrl } from './parse-url';

/** The player of a YouTube video or playlist, or nothing when the address is none. */
export function youtubePlayer(url: string): string | undefined {
  const address = parseUrl(url);
  const host = address?.hostname.replace(/^(www|m|music)\./, '');
  if (!address || !['youtube.com', 'youtube-nocookie.com', 'youtu.be'].includes(host!)) {
    return;
  }

  const [, first, second] = address.pathname.split('/');
  const named = ['embed', 'shorts', 'live', 'v'].includes(first) ? second : undefined;
  const video = address.searchParams.get('v') ?? (host === 'youtu.be' ? first : named);
  const list = address.searchParams.get('list');
  if (!list && !/^[\w-]{6,}$/.test(video ?? '')) {
    return;
  }

  const player = new URL(`https://www.youtube.com/embed/${video ?? 'videoseries'}`);
  const start = toSeconds(address.searchParams.get('start') ?? address.searchParams.get('t'));
  if (start) {
    player.searchParams.set('start', String(start));
  }
  if (list) {
    player.searchParams.set('list', list);
  }

  return player.href;
}

/** The player of a Vimeo video, or nothing when the address is none. Videos that aren't listed have a hash. */
export function vimeoPlayer(url: string): string | undefined {
  const address = parseUrl(url);
  if (!address || !/^((www|player)\.)?vimeo\.com$/.test(address.hostname)) {
    return;
  }
  const [, video, pathHash] = /\/(\d+)(?:\/([\da-f]+))?\/?$/.exec(address.pathname) ?? [];
  const hash = pathHash ?? address.searchParams.get('h');

  return video && `https://player.vimeo.com/video/${video}${hash ? `?h=${hash}` : ''}`;
}

/** "90", "90s" and "1h2m3s". */
function toSeconds(time: string | null): number {
  const [, hours, minutes, seconds] = /^(?:(\d+)h)?(?:(\d+)m)?(?:(\d+)s?)?$/.exec(time ?? '') ?? [];

  return Number(hours ?? 0) * 3600 + Number(minutes ?? 0) * 60 + Number(seconds ?? 0);
}

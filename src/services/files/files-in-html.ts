import { CoreUrl } from '@/services/text/url';
import type { CoreDownloadableFile } from './filepool';

/** Where markup names files. */
const ADDRESSES: [selector: string, attribute: string][] = [
  ['img, audio, video, source, track, embed', 'src'],
  ['video', 'poster'],
  ['a', 'href'],
];

/** The files of sites that a text shows or links to, each once, as a site would list them. */
export function findFilesInHtml(html: string | null | undefined): CoreDownloadableFile[] {
  if (!html?.includes('pluginfile')) {
    return [];
  }
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const urls = ADDRESSES.flatMap(([selector, attribute]) =>
    [...body.querySelectorAll(selector)].map((element) => element.getAttribute(attribute) ?? ''),
  );

  const contents = [...body.querySelectorAll('iframe')].map(({ src }) => packageOf(src));

  return [...new Set([...urls, ...contents])]
    .filter((url) => CoreUrl.isDownloadableUrl(url))
    .map(toFile);
}

/** The package of an interactive content, which the address of its player names. */
function packageOf(address: string): string {
  return /\/h5p\/embed\.php\?/.test(address)
    ? (CoreUrl.extractUrlParams(address)['url'] ?? '')
    : '';
}

function toFile(fileurl: string): CoreDownloadableFile {
  const filename = CoreUrl.decodeURIComponent(CoreUrl.getLastFileWithoutParams(fileurl));

  return { fileurl, filename, filepath: '/' };
}

import type { SiteFile } from '@/services/sites/protocol.contract';
import { CoreText } from '@/services/text/text';
import { CoreUrl } from '@/services/text/url';

type FileOfText = Pick<SiteFile, 'fileurl'> & Partial<SiteFile>;

/** Stands in the texts that sites store for the folder in which the files of the text lie. */
const PLACEHOLDER = '@@PLUGINFILE@@';

/** Tells the addresses that a stored text held in full from those of placeholders. Browsers leave it out. */
const MARK = '/.';

/** Has the text name its files by addresses that can be shown. */
export function showPluginfiles(html: string, files: FileOfText[]): string {
  const folder = folderOf(files);

  return folder
    ? html.replaceAll(`${folder}/`, () => `${folder}${MARK}/`).replaceAll(PLACEHOLDER, () => folder)
    : html;
}

/** The reverse: the text as sites store it. Keys that open files for somebody don't leave with it. */
export function hidePluginfiles(html: string, files: FileOfText[]): string {
  const folder = folderOf(files);
  if (!folder) {
    return html;
  }
  const [site, path] = folder.split('/pluginfile/').map((part) => CoreText.escapeForRegex(part));
  const address = new RegExp(
    `${site}/(?:pluginfile|tokenpluginfile/[^/"'\\s]+)/${path}(?=/(?!\\./))`,
    'g',
  );

  return removeMarks(html.replace(address, PLACEHOLDER), folder);
}

const removeMarks = (html: string, folder: string) =>
  html.replaceAll(`${folder}${MARK}/`, () => `${folder}/`);

/**
 * The addresses that a text prepared for editing has for its files in the draft area, each with the address under which
 * that file can be shown. One that the text names already could not be told apart later, and is left out.
 */
export function draftfilePairs(
  siteUrl: string,
  html: string,
  files: FileOfText[],
): [draftUrl: string, fileUrl: string][] {
  const site = CoreText.escapeForRegex(siteUrl);
  const addresses = html.match(new RegExp(`${site}/draftfile/[^"'\\s<>?#&]+`, 'g')) ?? [];

  return [...new Set(addresses)].flatMap((draftUrl): [string, string][] => {
    // <site>/draftfile/<context>/user/draft/<item>/<path>
    const path = draftUrl.slice(siteUrl.length).split('/').slice(6).join('/');
    const file = files.find((entry) => pathOf(entry) === CoreUrl.decodeURIComponent(path));
    const fileUrl = file && CoreUrl.removeUrlParts(file.fileurl, ['query', 'fragment']);

    return fileUrl && !html.includes(fileUrl) ? [[draftUrl, fileUrl]] : [];
  });
}

/** Replaces whole addresses only: "photo.png" isn't a part of "photo.png.zip". */
export function replaceAddresses(html: string, pairs: [from: string, to: string][]): string {
  return pairs.reduce(
    (text, [from, to]) =>
      text.replace(new RegExp(`${CoreText.escapeForRegex(from)}(?![^"'\\s<>?#&])`, 'g'), () => to),
    html,
  );
}

function pathOf({ filepath = '/', filename, fileurl }: FileOfText): string {
  const name = filename ?? CoreUrl.decodeURIComponent(CoreUrl.getLastFileWithoutParams(fileurl));

  return `${filepath}${name}`.replace(/^\/+/, '');
}

/** The address of the folder that the files of a text have in common. */
function folderOf(files: FileOfText[]): string | undefined {
  const file = files.find(({ fileurl }) => CoreUrl.isPluginFileUrl(fileurl));
  if (!file) {
    return undefined;
  }
  const depth = pathOf(file).split('/').length;

  return CoreUrl.removeUrlParts(file.fileurl, ['query', 'fragment'])
    .split('/')
    .slice(0, -depth)
    .join('/');
}

import { CoreIframeUtils } from '@/services/device/iframe-utils';
import { CoreSites } from '@/services/sites/sites';
import { parseUrl } from '@/services/text/parse-url';
import { CoreSanitizer } from '@/services/text/sanitizer';
import { CoreText } from '@/services/text/text';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { untilLoadable } from '../external-content/lost-media';
import { type SiteFileOwner, siteFileAddress } from '../external-content/site-file';
import { prepareTooltips } from './text-tooltips';
import { adaptColors } from './written-colors';

const SIDES = ['left', 'right', 'inline-start', 'inline-end'];
const DISTANCES = [
  ...SIDES.flatMap((side) => [`margin-${side}`, `padding-${side}`]),
  'text-indent',
];
/** What a distance may take of the room in which it lies, so that words have enough. */
const MOST = 'max(1rem, 50% - 7rem)';

/**
 * The safe part of a site's markup, as it can stand in the page. Nothing in it loads or runs before it does. Nobody waits for
 * the addresses of pictures whose size is known: each gets its own as soon as it is there.
 */
export async function prepareContent(html: string, owner: SiteFileOwner): Promise<HTMLElement> {
  const markup = CoreSanitizer.sanitize(CoreText.keepTypedSigns(html));
  const { body } = new DOMParser().parseFromString(markup, 'text/html');

  body
    .querySelectorAll<HTMLElement>(':is(img, video)[style]:not([style*="object-fit"])')
    .forEach(keepShape);
  body.querySelectorAll<HTMLElement>('[style]:not(table *, pre, pre *)').forEach(fitScreen);
  body.querySelectorAll<HTMLImageElement>('.core-attached img').forEach(expectPhoto);
  await completeAddresses(body, owner);
  adaptColors(body);
  prepareTooltips(body);
  body.querySelectorAll('table').forEach(letScroll);
  // Else they would become columns of single words.
  body
    .querySelectorAll('td, th')
    .forEach((cell) =>
      cell.classList.toggle('core-wordy-cell', cell.textContent.trim().length > 30),
    );
  body.querySelectorAll('iframe').forEach(prepareFrame);
  body.querySelectorAll('audio, video').forEach((media) => media.setAttribute('controls', ''));
  body.querySelectorAll('img').forEach((image) => {
    image.loading = 'lazy';
    image.decoding = 'async';
  });
  // The styles let each paragraph run its own way; bullets and quotation bars want to be told.
  body
    .querySelectorAll(':is(ul, ol, blockquote, details):not([dir])')
    .forEach((block) => block.setAttribute('dir', 'auto'));

  return body;
}

/** Addresses that lack a part mean the site and not this app; its files get the key that opens them. */
async function completeAddresses(body: HTMLElement, owner: SiteFileOwner): Promise<void> {
  const siteId = owner.siteId || CoreSites.getCurrentSiteId();
  const site = siteId ? await CoreUtils.ignoreErrors(CoreSites.getSite(siteId)) : undefined;
  const siteUrl = site && `${site.getURL()}/`;

  const work = ['href', 'src', 'poster'].flatMap((name) =>
    Array.from(body.querySelectorAll(`[${name}]`), async (element) => {
      const written = element.getAttribute(name)!;
      if (written.startsWith('#')) {
        return;
      }
      const isOwn = CoreUrl.isAbsoluteURL(written) || CoreUrl.isLocalFileUrl(written);
      const url = isOwn ? written : (parseUrl(written, siteUrl)?.href ?? written);
      if (name === 'href') {
        // Links get the key when they are opened.
        element.setAttribute(name, url);
        return;
      }
      // What the styles of a template may know of the address.
      element.setAttribute(`data-written-${name}`, written);
      const show = async () => element.setAttribute(name, await siteFileAddress(url, owner));
      const size = sizeOf(element);
      if (element.matches('img') && size) {
        keepPlace(element, size);
        void show();
      } else {
        await show();
      }
      if (element.matches('img, audio, video, source')) {
        element.addEventListener('error', async () => {
          if (await untilLoadable(url, owner, element)) {
            await show();
            reload(element);
          }
        });
      }
    }),
  );
  // Pictures have these beside their `src`.
  body.querySelectorAll('[srcset]').forEach((element) => element.removeAttribute('srcset'));

  await Promise.all(work);
}

/** Players look at their sources only once, unless they are told. One that has found another source goes on with it. */
function reload(source: Element): void {
  const { parentElement: player } = source;
  if (player instanceof HTMLMediaElement && !player.readyState) {
    player.load();
  }
}

/**
 * Many editors write the size of a picture as a style, with which a narrow screen would squeeze it. As attributes, width and
 * height shrink together.
 */
function keepShape(picture: HTMLElement): void {
  const { style } = picture;
  const { height, maxWidth } = style;
  const names = ['width', 'height'] as const;
  if (names.every((name) => /^[\d.]+px$/.test(style[name]))) {
    for (const name of names) {
      picture.setAttribute(name, String(Math.round(parseFloat(style[name]))));
      style.removeProperty(name);
    }
  } else if (/^[\d.]+[a-z]+$/.test(height)) {
    style.height = 'auto';
    style.maxHeight = height;
  }
  style.maxWidth = parseFloat(maxWidth) ? `min(${maxWidth}, 100%)` : '';
}

/**
 * Word processors write for paper. On a narrow screen, lines that stay whole would be cut off, and distances from the sides would
 * leave no room for the words. Tables and listings scroll.
 */
function fitScreen({ style }: HTMLElement): void {
  if (style.whiteSpace) {
    style.whiteSpace = style.whiteSpace.replace('nowrap', 'normal').replace(/^pre$/, 'pre-wrap');
  } else {
    // What browsers copy names this apart from the line breaks, which stay.
    style.removeProperty('text-wrap-mode');
  }

  const distances = DISTANCES.filter((name) => parseFloat(style.getPropertyValue(name)) > 0);
  for (const name of distances) {
    style.setProperty(name, `min(${style.getPropertyValue(name)}, ${MOST})`);
  }
  if (style.textIndent.startsWith('-')) {
    // The first line hangs out into that distance.
    style.textIndent = distances.length ? `max(${style.textIndent}, -1 * ${MOST})` : '';
  }
}

/** The width and height that a picture says it has. */
function sizeOf(image: Element): [width: number, height: number] | undefined {
  const [width, height] = ['width', 'height'].map((name) => Number(image.getAttribute(name)));

  return width && height ? [width, height] : undefined;
}

/** Pictures that people attach say no size. Most are photos, and keep the place of one until they are there. */
function expectPhoto(image: HTMLImageElement): void {
  if (!sizeOf(image)) {
    [image.width, image.height] = [640, 427];
    image.addEventListener('load', () => {
      if (!image.src.startsWith('data:')) {
        image.removeAttribute('width');
        image.removeAttribute('height');
      }
    });
  }
}

/** Has a picture without an address take the room that it will need. */
function keepPlace(image: Element, [width, height]: [number, number]): void {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"/>`;
  image.setAttribute('src', `data:image/svg+xml,${encodeURIComponent(svg)}`);
}

/** Tables wider than the screen scroll in a box of their own. */
function letScroll(table: HTMLTableElement): void {
  if (!table.parentElement?.closest('table')) {
    const box = table.ownerDocument.createElement('div');
    box.className = 'core-wide-content';
    table.replaceWith(box);
    box.append(table);
  }
}

function prepareFrame(frame: HTMLIFrameElement): void {
  // A page could read its own address, and pass on the key in it.
  if (CoreIframeUtils.isForeignPdf(frame.src) || CoreUrl.isTokenPluginFileUrl(frame.src)) {
    frame.replaceWith(linkTo(frame));
    return;
  }
  const [width, height] = [Number(frame.width), Number(frame.height)];
  if (width && height) {
    frame.style.setProperty('--frame-ratio', String(width / height));
  }
  frame.loading = 'lazy';
  CoreIframeUtils.treatFrame(frame);
}

/** For a document that the frame can't show. */
function linkTo({ src, title, ownerDocument }: HTMLIFrameElement): HTMLAnchorElement {
  const link = ownerDocument.createElement('a');
  // Links get the key when they are opened.
  link.href = CoreUrl.unfixPluginfileURL(src, new URL(src).origin);
  link.textContent = title || CoreUrl.decodeURIComponent(CoreUrl.getLastFileWithoutParams(src));

  return link;
}

/** What people paste brings these along, though they mean "as the page". Variables are those of the site's theme. */
const NO_COLOR = /^(black|#000|#000000|rgb\(0, 0, 0\)|windowtext|inherit|initial|currentcolor)$/i;
const NO_BACKGROUND =
  /^(|white|#fff|#ffffff|rgb\(255, 255, 255\)|rgba\(.*, 0\)|.*var\([^,()]*\).*|transparent|inherit|initial|none)$/is;

const ICON_SIZE = /^(\d\d?(px)?|\d(\.\d+)?r?em)$/;

/** Old texts have attributes and elements for colours. */
const COLOURED = '[style], [bgcolor], font[color]';

/** What holds pictures on which words can lie. */
interface Ground {
  /** What lies around it. */
  outer?: Ground;
  /** How many pictures it holds, and how many grounds. */
  pictures: number;
  words: HTMLElement[];
}

/**
 * Authors choose colours on a white page. Here they get the lightness that the page's scheme needs (see the styles);
 * what has a background of its own keeps them, with all that lies in it.
 */
export function adaptColors(container: Element, grounds = findGrounds(container)): void {
  let box: Element | undefined;
  for (const element of container.querySelectorAll<HTMLElement>(COLOURED)) {
    if (box?.contains(element)) {
      continue;
    }
    const { style } = element;
    const { backgroundColor } = style;
    const isPlain = !style.backgroundImage.includes('(');
    if (isPlain && NO_BACKGROUND.test(backgroundColor)) {
      style.removeProperty('background');
    } else if (isPlain && backgroundColor.startsWith('rgba')) {
      // The white page shone through.
      style.background = `linear-gradient(${backgroundColor}, ${backgroundColor}) white`;
    } else if (NO_BACKGROUND.test(backgroundColor)) {
      style.backgroundColor = groundFor(element);
    }
    const hasOwn =
      style.backgroundColor || style.backgroundImage || element.hasAttribute('bgcolor');
    const ground = !hasOwn && style.position === 'absolute' && grounds.get(element.parentElement!);
    if (hasOwn || ground) {
      element.classList.add('core-own-background');
      box = element;
    }
    if (ground) {
      ground.words.push(element);
    }

    const color = colorOf(element);
    if (color && !NO_COLOR.test(color)) {
      style.setProperty('--written-color', color);
    }
    style.removeProperty('color');
    element.removeAttribute('color');
  }
}

/** Words stand beside small pictures, in the colour of the page. Those that tell no size count as large until they are there. */
function findGrounds(container: Element): Map<Element, Ground> {
  const grounds = new Map<Element, Ground>();
  for (const picture of container.querySelectorAll('img')) {
    const width = picture.getAttribute('width') ?? picture.style.width.replace('auto', '');
    if (ICON_SIZE.test(width || (picture.getAttribute('height') ?? ''))) {
      continue;
    }
    const ground = hold(picture, grounds);
    if (!width) {
      picture.addEventListener('load', () => isIcon(picture) && release(ground), { once: true });
    }
  }

  return grounds;
}

/** Whether a picture that has loaded, and tells no width, is a small one. */
function isIcon({ naturalWidth, naturalHeight, style }: HTMLImageElement): boolean {
  // A height in the styles has become a limit by now. Banners are low, too, but wide.
  const isLow = ICON_SIZE.test(style.maxHeight) && naturalWidth <= 2 * naturalHeight;

  // Drawings without a size of their own tell 0, and take all the room that there is.
  return isLow || (naturalWidth > 0 && naturalWidth < 100);
}

/** Counts something in what lies around it. That is counted once itself: a text may have thousands of such parts. */
function hold({ parentElement }: Element, grounds: Map<Element, Ground>): Ground | undefined {
  if (!parentElement) {
    return undefined;
  }
  let ground = grounds.get(parentElement);
  if (!ground) {
    ground = { outer: hold(parentElement, grounds), pictures: 0, words: [] };
    grounds.set(parentElement, ground);
  }
  ground.pictures++;

  return ground;
}

/** Takes an icon out of the count. Where no picture is left, words get the colours of the page. */
function release(ground?: Ground): void {
  if (ground && !--ground.pictures) {
    for (const words of ground.words) {
      words.classList.remove('core-own-background');
      adaptColors(words, new Map());
    }
    release(ground.outer);
  }
}

/**
 * Attributes have names and numbers, also without the sign. Anything else stays out of the styles: `attr(src)` is an address,
 * maybe with the key to somebody's files.
 */
function colorOf(element: HTMLElement): string {
  const written = element.getAttribute('color') ?? '';

  return (
    element.style.color || (/^#?\w+$/.test(written) ? written.replace(/^[\da-f]{6}$/i, '#$&') : '')
  );
}

/** Black or white, whichever lets the words be read where the picture behind them isn't there. */
function groundFor(box: HTMLElement): string {
  const parts = [box, ...box.querySelectorAll<HTMLElement>('[style*="color"], font[color]')];
  const color = parts.map(colorOf).find(Boolean);

  return color ? `oklch(from ${color} calc((0.6 - l) * 99) 0 0)` : 'white';
}

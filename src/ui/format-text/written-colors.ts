/** What people paste brings these along, though they mean "as the page". Variables are those of the site's theme. */
const NO_COLOR = /^(black|#000|#000000|rgb\(0, 0, 0\)|windowtext|inherit|initial|currentcolor)$/i;
const NO_BACKGROUND =
  /^(|white|#fff|#ffffff|rgb\(255, 255, 255\)|rgba\(.*, 0\)|.*var\([^,()]*\).*|transparent|inherit|initial|none)$/is;

const ICON_SIZE = /^(\d\d?(px)?|\d(\.\d+)?r?em)$/;

/** Old texts have attributes and elements for colours. */
const COLOURED = '[style], [bgcolor], font[color]';

/**
 * Authors choose colours on a white page. Here they get the lightness that the page's scheme needs (see the styles);
 * what has a background of its own keeps them, with all that lies in it.
 */
export function adaptColors(container: Element): void {
  const grounds = findGrounds(container);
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
    if (
      style.backgroundColor ||
      style.backgroundImage ||
      element.hasAttribute('bgcolor') ||
      (style.position === 'absolute' && grounds.has(element.parentElement!))
    ) {
      element.classList.add('core-own-background');
      box = element;
    }

    const color = colorOf(element);
    if (color && !NO_COLOR.test(color)) {
      style.setProperty('--written-color', color);
    }
    style.removeProperty('color');
    element.removeAttribute('color');
  }
}

/** What holds a picture on which words can lie. They stand beside smaller ones, in the colour of the page. */
function findGrounds(container: Element): Set<Element> {
  const grounds = new Set<Element>();
  for (const picture of container.querySelectorAll('img')) {
    const width = picture.getAttribute('width') ?? picture.style.width;
    const isIcon = ICON_SIZE.test(width || (picture.getAttribute('height') ?? ''));
    // All that lies around one is gone through once: a text may have thousands of such parts.
    let around = isIcon ? null : picture.parentElement;
    while (around && !grounds.has(around)) {
      grounds.add(around);
      around = around.parentElement;
    }
  }

  return grounds;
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

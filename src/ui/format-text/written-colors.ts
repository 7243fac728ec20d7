/** What people paste brings these along, though they mean "as the page". */
const NO_COLOR = /^(black|#000|#000000|rgb\(0, 0, 0\)|windowtext|inherit|initial|currentcolor)$/i;
const NO_BACKGROUND =
  /^(|white|#fff|#ffffff|rgb\(255, 255, 255\)|rgba\(.*, 0\)|transparent|inherit|initial|none)$/i;

/** Old texts have attributes and elements for colours. */
const COLOURED = '[style], [bgcolor], font[color]';

/**
 * Authors choose colours on a white page. Here they get the lightness that the page's scheme needs (see the styles);
 * what has a background of its own keeps them, with all that lies in it.
 */
export function adaptColors(container: Element): void {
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
    }
    if (style.backgroundColor || style.backgroundImage || element.hasAttribute('bgcolor')) {
      element.classList.add('core-own-background');
      box = element;
    }

    const color = style.color || element.getAttribute('color');
    if (color && !NO_COLOR.test(color)) {
      style.setProperty('--written-color', color);
    }
    style.removeProperty('color');
    element.removeAttribute('color');
  }
}

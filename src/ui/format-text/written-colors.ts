/** What people paste brings these along, though they mean "as the page". */
const NO_COLOR = /^(black|#000|#000000|rgb\(0, 0, 0\)|windowtext|inherit|initial|currentcolor)$/i;
const NO_BACKGROUND =
  /^(white|#fff|#ffffff|rgb\(255, 255, 255\)|rgba\(0, 0, 0, 0\)|transparent|inherit|initial|none)$/i;

/** Old texts have attributes and elements for colours. */
const COLOURED = '[style], [bgcolor], font[color]';

/**
 * Authors choose colours on a white page. Here they get the lightness that the page's scheme needs (see the styles);
 * what has a background of its own keeps them.
 */
export function adaptColors(container: Element): void {
  for (const element of container.querySelectorAll<HTMLElement>(COLOURED)) {
    const { style } = element;
    if (NO_BACKGROUND.test(style.backgroundColor) && !style.backgroundImage.includes('(')) {
      style.removeProperty('background');
    }
    if (style.backgroundColor || style.backgroundImage || element.hasAttribute('bgcolor')) {
      element.classList.add('core-own-background');
    }

    const color = style.color || element.getAttribute('color');
    if (color && !NO_COLOR.test(color)) {
      style.setProperty('--written-color', color);
    }
    style.removeProperty('color');
    element.removeAttribute('color');
  }
}

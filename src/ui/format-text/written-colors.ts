/** What people paste brings these along, though they mean "as the page". */
const NO_COLOR = /^(black|#000|#000000|rgb\(0, 0, 0\)|windowtext|inherit|initial|currentcolor)$/i;
const NO_BACKGROUND =
  /^(white|#fff|#ffffff|rgb\(255, 255, 255\)|rgba\(0, 0, 0, 0\)|transparent|inherit|initial|none)$/i;

/**
 * Authors choose colours on a white page. Here they get the lightness that the page's scheme needs (see the styles);
 * what has a background of its own keeps them.
 */
export function adaptColors(container: Element): void {
  for (const element of container.querySelectorAll<HTMLElement>('[style], [bgcolor]')) {
    const { style } = element;
    if (NO_BACKGROUND.test(style.backgroundColor) && !style.backgroundImage.includes('(')) {
      style.removeProperty('background');
    }
    if (style.backgroundColor || style.backgroundImage || element.hasAttribute('bgcolor')) {
      element.classList.add('core-own-background');
    }

    if (style.color && !NO_COLOR.test(style.color)) {
      style.setProperty('--written-color', style.color);
    }
    style.removeProperty('color');
  }
}

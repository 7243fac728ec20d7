const MOVING = /^(animation|offset|rotate|scale|transform|translate|zoom|--)/;

/**
 * Keeps a styled element of a site's text from lying over other parts of the app.
 * Players are often laid into a frame of fixed shape, so "absolute" stays where that frame is part of the text.
 */
export function keepInPlace(element: HTMLElement | SVGElement): void {
  const { style } = element;
  const written = element.getAttribute('style')!;
  if (!isComplete(written) || writesAddress(written)) {
    element.removeAttribute('style');
    return;
  }
  const frame = style.position === 'absolute' ? positionedParent(element) : undefined;

  if (frame) {
    frame.style.setProperty('overflow', 'hidden', 'important');
  } else if (style.position !== 'relative') {
    style.removeProperty('position');
  }

  for (const property of Array.from(style)) {
    const isMoved =
      MOVING.test(property) ||
      (!frame && /^(top|right|bottom|left|inset)/.test(property)) ||
      // Negative, or calculated and so maybe negative.
      (property.startsWith('margin') && /[-(]/.test(style.getPropertyValue(property)));
    if (isMoved) {
      style.removeProperty(property);
    }
  }
}

/** Whether each bracket and quotation mark ends. Else the same text, in another order, could place the element after all. */
function isComplete(text: string): boolean {
  const { style } = document.createElement('i');
  style.cssText = `${text};--end:0`;

  return !!style.getPropertyValue('--end');
}

/**
 * Whether a style has the address of a picture written on the page, as in `list-style: attr(src)`. It holds the key to somebody's
 * files, and what loads beside the words tells how wide they are.
 */
export function writesAddress(css: string): boolean {
  const withoutEscapes = css.replace(/\\([\da-f]{1,6}\s*)?/gi, (_, code?: string) =>
    code ? String.fromCharCode(parseInt(code, 16)) : '',
  );

  return /attr\((?!\s*(?!src|poster)[\w-]+[\s,)])/i.test(withoutEscapes);
}

function positionedParent(element: Element): HTMLElement | undefined {
  for (let parent = element.parentElement; parent; parent = parent.parentElement) {
    if (parent.style.position) {
      return parent;
    }
  }

  return undefined;
}

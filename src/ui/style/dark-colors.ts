/**
 * Who writes a style sheet chooses colours on a white page. In the dark scheme, texts get lighter and backgrounds darker, so
 * that all can be read: also what has only one of both. On a background that the text itself has brought, they stay.
 */
export function adaptToDark({ style }: CSSStyleRule): void {
  adapt(style, 'color', 'max(l, var(--accent-darkest))');
  adapt(style, 'background-color', 'min(l, 1 - var(--accent-darkest))');
}

function adapt(style: CSSStyleDeclaration, property: string, lightness: string): void {
  const color = style.getPropertyValue(property);
  // Not so "inherit" and the like, nor anything in older browsers.
  if (color && CSS.supports('color', `light-dark(${color}, oklch(from ${color} l c h))`)) {
    const inDark = `oklch(from ${color} ${lightness} c h / alpha)`;
    const priority = style.getPropertyPriority(property);
    style.setProperty(property, `light-dark(${color}, ${inDark})`, priority);
  }
}

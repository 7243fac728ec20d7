import { canEdit, isBlock, isSpace, isTraceless } from './element-kinds';

/** Marks of our own on elements, while markup is on its way into the editor or out of it. */
export const BARE = 'data-core-bare';
export const SECTION = 'data-core-section';
export const TABLE_PARTS = 'data-core-parts';

/**
 * Changes markup so that the editor's document model can take all of it:
 * - text that stands beside blocks gets a paragraph, which goes again in the end;
 * - what can't be edited is packed into one element that is shown and kept;
 * - tables are flat lists of rows there, so rows remember their section.
 */
export function prepareMarkup(container: Element): void {
  for (const node of [...container.childNodes]) {
    if (node instanceof Element) {
      prepareElement(node);
    } else if (node instanceof Comment) {
      node.replaceWith(packMarkup(`<!--${node.data}-->`, false));
    } else if (node.nodeType !== Node.TEXT_NODE) {
      node.remove();
    }
  }
  if (container.matches('body, li, td, th') || Array.from(container.childNodes).some(isBlock)) {
    wrapLines(container);
  }
}

/** An element that the editor shows and keeps, but doesn't look into. */
export function packMarkup(html: string, isOnOwnLine: boolean): HTMLElement {
  const pack = document.createElement(isOnOwnLine ? 'core-kept-block' : 'core-kept');
  pack.setAttribute('html', html);

  return pack;
}

function prepareElement(element: Element): void {
  // Nobody else may set ours.
  [BARE, SECTION, TABLE_PARTS].forEach((name) => element.removeAttribute(name));
  if (isTraceless(element)) {
    element.remove();
  } else if (!canEdit(element)) {
    element.replaceWith(packMarkup(element.outerHTML, isBlock(element)));
  } else if (element instanceof HTMLTableElement) {
    prepareTable(element);
  } else if (element.matches('ul, ol')) {
    Array.from(element.children).forEach(prepareElement);
  } else {
    prepareMarkup(element);
  }
}

function prepareTable(table: HTMLTableElement): void {
  const parts = table.querySelectorAll(':scope > :is(caption, colgroup)');
  if (parts.length) {
    table.setAttribute(TABLE_PARTS, Array.from(parts, ({ outerHTML }) => outerHTML).join(''));
    parts.forEach((part) => part.remove());
  }

  for (const row of table.rows) {
    const section = row.parentElement!;
    row.setAttribute(SECTION, (section.cloneNode() as Element).outerHTML);
    Array.from(row.cells).forEach((cell) => prepareMarkup(cell));
  }
}

function wrapLines(container: Element): void {
  let line: HTMLElement | undefined;
  for (const node of [...container.childNodes]) {
    if (isBlock(node) || node.nodeName === 'CORE-KEPT-BLOCK') {
      line = undefined;
    } else if (line) {
      line.append(node);
    } else if (isSpace(node)) {
      node.parentNode!.removeChild(node);
    } else {
      line = document.createElement('p');
      line.setAttribute(BARE, '');
      node.parentNode!.insertBefore(line, node);
      line.append(node);
    }
  }
}

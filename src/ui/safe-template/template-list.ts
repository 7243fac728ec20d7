/** A template that shows many things alike. */
export interface TemplateList {
  /** What stands above and below them, such as the beginning and the end of a table. */
  before: string;
  after: string;
  items: string[];
}

/** Stand around the items until the markup was read: comments may be anywhere, also between the rows of a table. */
const BEGIN = 'begin of items';
const END = 'end of items';
/** Marks the elements that are items. */
const ITEM = 'data-template-item';

export const textOfList = ({ before, after, items }: TemplateList): string =>
  [before, `<!--${BEGIN}-->`, ...items, `<!--${END}-->`, after].join('');

/** Marks the items in a template, unless they are more than elements one after the other. */
export function markItems(body: Element): void {
  // What the template marks itself is none.
  body.querySelectorAll(`[${ITEM}]`).forEach((element) => element.removeAttribute(ITEM));
  const walker = document.createTreeWalker(body, NodeFilter.SHOW_COMMENT);
  const comments: Node[] = [];
  while (walker.nextNode()) {
    comments.push(walker.currentNode);
  }
  const begin = comments.find(({ nodeValue }) => nodeValue === BEGIN);
  const end = comments.findLast(({ nodeValue }) => nodeValue === END);
  if (!begin || begin.parentNode !== end?.parentNode) {
    return;
  }
  const nodes = nodesBetween(begin, end);
  if (nodes.every((node) => node instanceof Element || isBlank(node))) {
    nodes.forEach((node) => node instanceof Element && node.setAttribute(ITEM, ''));
  }
}

/** The items that `markItems` has found. */
export const itemsOf = (content: Element): Element[] =>
  Array.from(content.querySelectorAll(`[${ITEM}]`));

/**
 * Puts the items of one content below those of another, as if they had come together. Answers false, and does nothing, where
 * the template doesn't allow that.
 */
export function addItems(shown: Element, content: Element): boolean {
  const last = itemsOf(shown).at(-1);
  const items = itemsOf(content);
  if (!last || !items.length || pathOf(last, shown) !== pathOf(items[0], content)) {
    return false;
  }
  // Blanks between elements take room.
  const gap = isBlank(items[0].nextSibling) ? [' '] : [];
  last.after(...gap, items[0], ...nodesBetween(items[0], items.at(-1)!), items.at(-1)!);

  return true;
}

function nodesBetween(begin: Node, end: Node): Node[] {
  const nodes: Node[] = [];
  for (let node = begin.nextSibling; node && node !== end; node = node.nextSibling) {
    nodes.push(node);
  }

  return begin === end ? [] : nodes;
}

const isBlank = (node: Node | null) => node instanceof Text && !node.data.trim();

/** The names of the elements around this one. */
function pathOf(element: Element, content: Element): string {
  const { parentElement: parent } = element;

  return !parent || parent === content ? '' : `${pathOf(parent, content)} ${parent.localName}`;
}

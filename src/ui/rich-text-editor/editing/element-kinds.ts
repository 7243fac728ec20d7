const select = (names: string) => new Set(names.split(' '));

const STYLES = select(
  'a abbr b bdi bdo big cite code data del dfn em font i ins kbd label mark q s samp small span strike strong sub sup time tt u var',
);
const TEXT_BLOCKS = select(
  'address article aside blockquote center dd div dl dt figcaption figure footer header hgroup main nav p section',
);
const HEADINGS = select('h1 h2 h3 h4 h5 h6');
const OTHER_BLOCKS = select('ul ol li pre table hr details summary fieldset form dialog menu dir');

const BLOCK_SELECTOR = [...TEXT_BLOCKS, ...HEADINGS, ...OTHER_BLOCKS].join(',');
/** What shows something, or is found by others, though it has no text. */
const CONTENT_SELECTOR =
  'img,picture,svg,canvas,video,audio,iframe,object,embed,math,input,select,textarea,button,br,[id],[name],[class],[style]';

/** Whether a node stands on lines of its own. */
export const isBlock = (node: Node) =>
  node instanceof Element && (node.matches(BLOCK_SELECTOR) || !!node.querySelector(BLOCK_SELECTOR));

/** Whether an element that may hold text holds blocks instead. */
export const isBox = (element: Element) =>
  (TEXT_BLOCKS.has(element.localName) ||
    HEADINGS.has(element.localName) ||
    STYLES.has(element.localName)) &&
  Array.from(element.children).some(isBlock);

/** Whether the text of an element can be changed without harm. All others are kept as they are. */
export function canEdit(element: Element): boolean {
  const { localName } = element;
  if (element.getAttributeNames().some((name) => !/^[a-z_][\w.:-]*$/i.test(name))) {
    return false;
  }
  if (STYLES.has(localName)) {
    return !!element.textContent.trim() || /^\s+$/.test(element.textContent);
  }
  if (localName === 'ul' || localName === 'ol') {
    return element.children.length > 0 && Array.from(element.childNodes).every(isItemOrSpace);
  }
  if (localName === 'li') {
    return !!element.parentElement?.matches('ul, ol');
  }

  return (
    TEXT_BLOCKS.has(localName) ||
    HEADINGS.has(localName) ||
    ['pre', 'br'].includes(localName) ||
    (element instanceof HTMLTableElement && element.rows.length > 0)
  );
}

/** Whether nothing is lost with an element: no text, nothing to see, nothing to find it by. */
export const isTraceless = (element: Element) =>
  STYLES.has(element.localName) &&
  !element.textContent &&
  !element.matches(CONTENT_SELECTOR) &&
  !element.querySelector(CONTENT_SELECTOR);

/** Between blocks, the spaces and line ends of the markup mean nothing. */
export const isSpace = (node: Node) =>
  node.nodeType === Node.COMMENT_NODE ||
  (node.nodeType === Node.TEXT_NODE && !/[^ \t\r\n\f]/.test(node.nodeValue!));

const isItemOrSpace = (node: Node) => node.nodeName === 'LI' || isSpace(node);

/** The elements that the document model names, as selectors for what a browser or another program brings. */
export const TEXT_BLOCK_SELECTOR = [...TEXT_BLOCKS].join(',');
export const HEADING_SELECTOR = [...HEADINGS].join(',');
export const STYLE_SELECTOR = [...STYLES].join(',');

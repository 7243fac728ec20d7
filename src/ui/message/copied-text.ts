import { CoreText } from '@/services/text/text';

/** Parts with an empty line before and after them. */
const PARAGRAPHS =
  'p, h1, h2, h3, h4, h5, h6, pre, blockquote, figure, table, ul:not(li *), ol:not(li *), dl';
/** Parts that only stand on lines of their own. */
const LINES =
  'address, article, aside, details, dd, div, dt, figcaption, footer, header, hr, li, ol, section, summary, tr, ul';
const UNSEEN = 'script, style, noscript';

// For where such parts begin and end. Several in a row make one break.
const LINE = '\f';
const PARAGRAPH = '\v';

/** Some markup as a plain text that reads as it looks: with its lines, the empty ones too, and the signs of its lists. */
export function toCopiedText(markup: string): string {
  const { body } = new DOMParser().parseFromString(
    CoreText.keepTypedSigns(markup.trim()),
    'text/html',
  );

  return readNode(body)
    .replace(/ {2,}/g, ' ')
    .replace(/ ?\n? ?[\f\v][ \f\v]*/g, (ends) => (ends.includes(PARAGRAPH) ? '\n\n' : '\n'))
    .replace(/ ?\n ?/g, '\n')
    .replace(/^\n+/, '')
    .trimEnd()
    .replaceAll('\u00a0', ' ');
}

function readNode(node: Node): string {
  if (!(node instanceof Element)) {
    const text = node instanceof Text ? node.data : '';

    return node.parentElement?.closest('pre')
      ? text.replaceAll(' ', '\u00a0')
      : text.replace(/[ \t\r\n\f\v]+/g, ' ');
  }
  if (node.matches(UNSEEN)) {
    return '';
  }
  if (node.matches('br')) {
    return '\n';
  }
  const text = Array.from(node.childNodes, readNode).join('');
  if (node.matches('li')) {
    return LINE + signOf(node) + text.trimStart() + LINE;
  }
  const end = node.matches(PARAGRAPHS) ? PARAGRAPH : node.matches(LINES) ? LINE : '';

  return end + text + end + (node.matches('td, th') ? ' ' : '');
}

function signOf(item: Element): string {
  const list = item.parentElement;

  return list instanceof HTMLOListElement
    ? `${list.start + [...list.children].indexOf(item)}. `
    : '• ';
}

import { CoreText } from '@/services/text/text';
import { parseMarkup } from './parse-markup';

/** Stands for a line break while other white space is tidied. */
const LINE_END = '\u2028';

/** The lines of a text without formatting, for a plain field; nothing when it has some that would be lost there. */
export function readPlainText(html: string): string | undefined {
  const content = parseMarkup(html);
  const isPlain = Array.from(content.querySelectorAll('*')).every(
    (element) => element.matches('p, br') && !element.attributes.length,
  );
  if (!isPlain) {
    return undefined;
  }

  content.querySelectorAll('br').forEach((element) => element.replaceWith(LINE_END));
  const lines = Array.from(content.childNodes, (node) => {
    // As a page would show it: the line ends of the markup are spaces, and between paragraphs they are nothing.
    const text = node.textContent!.replace(/[ \t\r\n\f]+/g, ' ');
    return node.nodeName === 'P' ? `${text.trim()}\n\n` : text === ' ' ? '' : text;
  });

  return lines.join('').replaceAll(LINE_END, '\n').trimEnd();
}

/** The other way round: what was typed, as markup. */
export const writePlainText = (text: string): string => CoreText.formatHtmlLines(escapeText(text));

/** A text for a place inside of markup. */
export const escapeText = (text: string): string =>
  text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;');

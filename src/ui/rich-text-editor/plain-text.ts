import { CoreText } from '@/services/text/text';
import { parseMarkup } from './parse-markup';

/** The lines of a text without formatting, for a plain field; nothing when it has some that would be lost there. */
export function readPlainText(html: string): string | undefined {
  const content = parseMarkup(html);
  const isPlain = Array.from(content.querySelectorAll('*')).every(
    (element) => element.matches('p, br') && !element.attributes.length,
  );
  if (!isPlain) {
    return undefined;
  }

  for (const node of content.querySelectorAll('br')) {
    node.replaceWith('\n');
  }

  return Array.from(content.childNodes, (node) =>
    node.nodeName === 'P' ? `${node.textContent}\n\n` : node.textContent!.replace(/^\s+$/, ''),
  )
    .join('')
    .trimEnd();
}

/** The other way round: what was typed, as markup. */
export function writePlainText(text: string): string {
  const escaped = text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;');

  return CoreText.formatHtmlLines(escaped);
}

import { CoreSanitizer } from '@/services/text/sanitizer';
import { withoutFileKeys } from '../../format-text/copied-contents';
import { parseMarkup } from '../parse-markup';
import { prepareMarkup } from './prepare-markup';

/** What programs write as styles, and texts have elements for. */
const MEANINGS: [tag: string, isMeant: (style: CSSStyleDeclaration) => boolean][] = [
  ['strong', ({ fontWeight }) => fontWeight === 'bold' || Number(fontWeight) >= 600],
  ['em', ({ fontStyle }) => fontStyle === 'italic'],
  ['s', ({ textDecoration }) => textDecoration.includes('line-through')],
  ['sub', ({ verticalAlign }) => verticalAlign === 'sub'],
  ['sup', ({ verticalAlign }) => verticalAlign === 'super'],
];
/** The colours, fonts and sizes of another page. On this one they may be unreadable. */
const LOOKS = ['style', 'class', 'bgcolor', 'border', 'cellpadding', 'cellspacing'];

/** Markup from the clipboard, ready for the editor. What was copied here stays as it is. */
export function cleanPasted(html: string): string {
  const copied = parseMarkup(withoutFileKeys(html));
  for (const element of copied.querySelectorAll('[data-written-src]')) {
    // What is shown may be a copy that only this device has.
    element.setAttribute('src', element.getAttribute('data-written-src')!);
    element.removeAttribute('data-written-src');
  }
  const content = parseMarkup(CoreSanitizer.sanitize(copied.innerHTML));
  if (!content.querySelector('[data-pm-slice]')) {
    restoreLists(content);
    content.querySelectorAll<HTMLElement>('*').forEach(cleanElement);
  }
  prepareMarkup(content);

  return content.innerHTML;
}

function cleanElement(element: HTMLElement): void {
  const { style, localName } = element;
  const isPlain = style.fontWeight === 'normal' || style.fontWeight === '400';
  if (localName === 'span') {
    for (const [tag] of MEANINGS.filter(([, isMeant]) => isMeant(style))) {
      const meaning = element.ownerDocument.createElement(tag);
      meaning.append(...element.childNodes);
      element.append(meaning);
    }
  }

  LOOKS.forEach((name) => element.removeAttribute(name));
  if (localName !== 'img') {
    element.removeAttribute('width');
    element.removeAttribute('height');
  }
  if (localName === 'img' && !element.hasAttribute('src')) {
    // A file of the other program.
    element.remove();
  } else if (
    localName === 'font' ||
    (localName === 'span' && !element.attributes.length) ||
    (element.matches('b, strong') && isPlain)
  ) {
    element.replaceWith(...element.childNodes);
  }
}

/** Word processors write the entries of lists as paragraphs that begin with a sign or a number. */
function restoreLists(content: HTMLElement): void {
  const lists = new Set<Element>();
  const createList = (tag: string) => {
    const list = content.ownerDocument.createElement(tag);
    lists.add(list);
    return list;
  };

  for (const paragraph of content.querySelectorAll('p[style*="mso-list:"]')) {
    const level = Number(/\blevel(\d)/.exec(paragraph.getAttribute('style')!)?.[1] ?? 1);
    const sign = paragraph.querySelector('[style*="mso-list:Ignore" i]');
    const tag = /^\w+[.)]/.test(sign?.textContent.trim() ?? '') ? 'ol' : 'ul';
    sign?.remove();

    const before = paragraph.previousElementSibling;
    const isNext = before && lists.has(before) && (level > 1 || before.localName === tag);
    let list = isNext ? before : createList(tag);
    if (!isNext) {
      paragraph.before(list);
    }
    for (let depth = 1; depth < level && list.lastElementChild; depth++) {
      const entry: Element = list.lastElementChild;
      const inner = entry.lastElementChild;
      list = inner && lists.has(inner) ? inner : entry.appendChild(createList(tag));
    }

    const entry = content.ownerDocument.createElement('li');
    entry.append(...paragraph.childNodes);
    list.append(entry);
    paragraph.remove();
  }
}

import {
  type DOMOutputSpec,
  DOMSerializer,
  type Fragment,
  type Mark,
  type Node,
  type Schema,
} from '@tiptap/pm/model';

import { parseMarkup } from '../parse-markup';
import { BARE, SECTION, TABLE_PARTS } from './prepare-markup';

/** A paragraph that was made here: inside a list item or cell it needs no element. */
const NEW = 'data-core-new';
/** Holds markup that was kept whole. */
const PACK = 'core-kept';
/** The library would set styles declaration by declaration, and lose those that this browser doesn't know. */
const WRITTEN_STYLE = 'data-core-style';

const TAGS: Record<string, string> = {
  paragraph: 'p',
  box: 'div',
  heading: 'h3',
  bulletList: 'ul',
  orderedList: 'ol',
  listItem: 'li',
  preformatted: 'pre',
  lineBreak: 'br',
  table: 'table',
  tableRow: 'tr',
  tableCell: 'td',
  tableHeader: 'th',
  bold: 'strong',
  italic: 'em',
  link: 'a',
  style: 'span',
};

/** Writes the document's nodes with all that their elements came with, safe or not: nothing of it is shown. */
export class MarkupSerializer extends DOMSerializer {
  constructor(schema: Schema) {
    const toMap = <Item>(names: string[], write: (item: Item) => DOMOutputSpec) =>
      Object.fromEntries(names.map((name) => [name, write]));

    super(
      { ...toMap(Object.keys(schema.nodes), writeNode), text: writeText },
      toMap(Object.keys(schema.marks), writeMark),
    );
  }

  /** The parts of a fragment come here too, with the element that they belong in. */
  override serializeFragment(
    fragment: Fragment,
    options?: { document?: Document },
    target?: HTMLElement | DocumentFragment,
  ): HTMLElement | DocumentFragment {
    const result = super.serializeFragment(fragment, options, target);
    if (!target) {
      finishMarkup(result);
    }

    return result;
  }
}

/** Takes back what `prepareMarkup` has changed. */
function finishMarkup(root: ParentNode): void {
  for (const table of root.querySelectorAll('table')) {
    groupRows(table);
  }

  const lines = [...root.querySelectorAll(`[${BARE}], [${NEW}]`)];
  const bare = new Set(lines.filter(isBare));
  // Two of them beside each other would become one.
  const isAlone = ({ previousElementSibling: previous, nextElementSibling: next }: Element) =>
    !bare.has(previous!) && !bare.has(next!);
  const replaced = [...bare].filter(isAlone);
  lines.forEach((line) => {
    line.removeAttribute(BARE);
    line.removeAttribute(NEW);
  });
  replaced.forEach((line) => line.replaceWith(...line.childNodes));

  for (const element of root.querySelectorAll(`[${WRITTEN_STYLE}]`)) {
    element.setAttribute('style', element.getAttribute(WRITTEN_STYLE)!);
    element.removeAttribute(WRITTEN_STYLE);
  }

  // Last, so that nothing in it is taken for ours.
  for (const pack of root.querySelectorAll(PACK)) {
    pack.replaceWith(...parseMarkup(pack.getAttribute('html')!).childNodes);
  }
}

const tagOf = ({ type, attrs }: Node | Mark): string => attrs['tag'] || TAGS[type.name];

const isBare = (line: Element) =>
  line.hasAttribute(BARE) || !!line.parentElement?.matches('li, td, th');

// A text node will do, though the library's types don't say so.
const writeText = (node: Node) => document.createTextNode(node.text!) as unknown as DOMOutputSpec;

const writeMark = (mark: Mark): DOMOutputSpec => [tagOf(mark), readAttributes(mark), 0];

function readAttributes({ attrs }: Node | Mark): Record<string, string> {
  const { style, ...others } = attrs['attributes'];

  return { ...others, ...(style !== undefined && { [WRITTEN_STYLE]: style }) };
}

function writeNode(node: Node): DOMOutputSpec {
  const { attrs, type } = node;
  if (attrs['html'] !== undefined) {
    return [PACK, { html: attrs['html'] }];
  }

  const attributes = readAttributes(node);
  if (type.name === 'paragraph' && !attrs['tag']) {
    attributes[attrs['tag'] === '' ? BARE : NEW] = '';
  }
  for (const name of ['colspan', 'rowspan']) {
    if (attrs[name] > 1) {
      attributes[name] = String(attrs[name]);
    } else if (name in attrs) {
      delete attributes[name];
    }
  }

  return type.isLeaf ? [tagOf(node), attributes] : [tagOf(node), attributes, 0];
}

function groupRows(table: HTMLTableElement): void {
  const rows = Array.from(table.children).filter((child) => child.localName === 'tr');
  let section: Element | undefined;
  let written: string | null = null;
  for (const row of rows) {
    // New rows belong to the one above them.
    const wanted: string = row.getAttribute(SECTION) ?? written ?? '<tbody></tbody>';
    row.removeAttribute(SECTION);
    if (!section || wanted !== written) {
      section = parseMarkup(`<table>${wanted}</table>`).querySelector('thead, tbody, tfoot')!;
      table.append(section);
    }
    written = wanted;
    section.append(row);
  }

  const parts = table.getAttribute(TABLE_PARTS);
  if (parts) {
    table.removeAttribute(TABLE_PARTS);
    table.prepend(...parseMarkup(`<table>${parts}</table>`).firstElementChild!.childNodes);
  }
}

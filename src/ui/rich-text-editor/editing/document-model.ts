import { Extension, type Extensions, Mark, mergeAttributes, Node } from '@tiptap/core';
import { TableKit } from '@tiptap/extension-table';
import { StarterKit } from '@tiptap/starter-kit';

import { CoreSanitizer } from '@/services/text/sanitizer';
import { CoreUrl } from '@/services/text/url';
import type { SiteFileOwner } from '../../external-content/site-file';
import { prepareContent } from '../../format-text/prepare-content';
import { createInert, parseMarkup } from '../parse-markup';
import { HEADING_SELECTOR, isBox, STYLE_SELECTOR, TEXT_BLOCK_SELECTOR } from './element-kinds';
import { BARE, TABLE_PARTS } from './prepare-markup';

type Attributes = Record<string, string>;

/**
 * What a text can consist of. Every part remembers its element and all attributes of that, known or not, so that they are
 * still there when the text is written. While it is edited, only the safe ones are in the page.
 */
export function createDocumentModel(owner: SiteFileOwner): Extensions {
  return [
    // Only what it does: the elements are those below.
    StarterKit.configure({
      blockquote: false,
      bold: false,
      bulletList: false,
      code: false,
      codeBlock: false,
      hardBreak: false,
      heading: false,
      horizontalRule: false,
      italic: false,
      link: false,
      listItem: false,
      orderedList: false,
      paragraph: false,
      strike: false,
      underline: false,
    }),
    TableKit,
    OriginalElements,
    Paragraph,
    Box,
    Heading,
    createList('bulletList', 'ul'),
    createList('orderedList', 'ol'),
    ListItem,
    Preformatted,
    LineBreak,
    Bold,
    Italic,
    Link,
    Style,
    createKept('kept', owner),
    createKept('keptBlock', owner),
  ];
}

const SPLITTING = ['paragraph'];
const OTHERS = [
  'box',
  'heading',
  'bulletList',
  'orderedList',
  'listItem',
  'preformatted',
  'lineBreak',
  'table',
  'tableRow',
  'tableCell',
  'tableHeader',
  'bold',
  'italic',
  'link',
  'style',
];

const OriginalElements = Extension.create({
  name: 'originalElements',
  addGlobalAttributes: () =>
    // A paragraph goes on as it began when it is split; what follows a heading is no heading.
    [SPLITTING, OTHERS].map((types) => ({
      types,
      attributes: {
        tag: {
          default: null,
          rendered: false,
          keepOnSplit: types === SPLITTING,
          parseHTML: (element) => (element.hasAttribute(BARE) ? '' : element.localName),
        },
        attributes: {
          default: {},
          keepOnSplit: types === SPLITTING,
          parseHTML: readAttributes,
          renderHTML: ({ tag, attributes }) => findSafe(tag, attributes),
        },
      },
    })),
});

function readAttributes(element: Element): Attributes {
  return Object.fromEntries(
    Array.from(element.attributes, ({ name, value }) => [name, value]).filter(
      ([name]) => name !== BARE && !name.startsWith('data-pm-'),
    ),
  );
}

/** Most elements have no others, and needn't wait for the sanitiser. */
const HARMLESS = ['class', 'dir', 'lang', 'colspan', 'rowspan', 'scope', 'rel', 'target'];

/** The attributes that may be in the page. */
function findSafe(tag: string | null, attributes: Attributes): Attributes {
  const { href, [TABLE_PARTS]: parts, ...others } = attributes;
  const isHarmless = Object.keys(others).every((name) => HARMLESS.includes(name));
  const safe = isHarmless ? others : sanitize(others);

  if (parts) {
    // A caption can't be changed here, but it belongs to what one reads.
    const caption = parseMarkup(`<table>${parts}</table>`).querySelector('caption');
    return caption ? { ...safe, 'data-caption': caption.textContent.trim() } : safe;
  }

  return tag === 'a' && href && CoreUrl.isAllowed(href, 'link') ? { ...safe, href } : safe;
}

/** A long text repeats the same few styles, and the sanitiser takes its time. */
const sanitized = new Map<string, Attributes>();
const MOST_SANITIZED = 500;

function sanitize(attributes: Attributes): Attributes {
  const element = createInert('span');
  Object.entries(attributes).forEach(([name, value]) => element.setAttribute(name, value));
  const html = element.outerHTML;
  const known = sanitized.get(html);
  if (known) {
    return known;
  }

  const safe = parseMarkup(CoreSanitizer.sanitize(html)).firstElementChild;
  const result = safe ? readAttributes(safe) : {};
  if (sanitized.size === MOST_SANITIZED) {
    sanitized.clear();
  }
  sanitized.set(html, result);

  return result;
}

const Paragraph = Node.create({
  name: 'paragraph',
  priority: 1000,
  group: 'block',
  content: 'inline*',
  parseHTML: () => [{ tag: TEXT_BLOCK_SELECTOR }],
  renderHTML: ({ node, HTMLAttributes }) => [node.attrs['tag'] || 'p', HTMLAttributes, 0],
});

/** An element with blocks in it. */
const Box = Node.create({
  name: 'box',
  group: 'block',
  content: 'block+',
  defining: true,
  parseHTML: () => [
    {
      tag: [TEXT_BLOCK_SELECTOR, HEADING_SELECTOR, STYLE_SELECTOR].join(),
      priority: 2000,
      getAttrs: (element) => (isBox(element) ? {} : false),
    },
  ],
  renderHTML: ({ node, HTMLAttributes }) => [node.attrs['tag'] || 'div', HTMLAttributes, 0],
});

const Heading = Node.create({
  name: 'heading',
  group: 'block',
  content: 'inline*',
  defining: true,
  parseHTML: () => [{ tag: HEADING_SELECTOR }],
  renderHTML: ({ node, HTMLAttributes }) => [node.attrs['tag'] || 'h3', HTMLAttributes, 0],
});

const createList = (name: string, tag: string) =>
  Node.create({
    name,
    group: 'block list',
    content: 'listItem+',
    parseHTML: () => [{ tag }],
    // Bullets stand where the text begins, whatever the language of the app.
    renderHTML: ({ HTMLAttributes }) => [tag, { dir: 'auto', ...HTMLAttributes }, 0],
  });

const ListItem = Node.create({
  name: 'listItem',
  content: 'block+',
  defining: true,
  parseHTML: () => [{ tag: 'li' }],
  renderHTML: ({ HTMLAttributes }) => ['li', HTMLAttributes, 0],
  addKeyboardShortcuts() {
    return { Enter: () => this.editor.commands.splitListItem(this.name) };
  },
});

const Preformatted = Node.create({
  name: 'preformatted',
  group: 'block',
  content: 'inline*',
  code: true,
  defining: true,
  parseHTML: () => [{ tag: 'pre', preserveWhitespace: 'full' }],
  renderHTML: ({ HTMLAttributes }) => ['pre', HTMLAttributes, 0],
});

const LineBreak = Node.create({
  name: 'lineBreak',
  group: 'inline',
  inline: true,
  selectable: false,
  linebreakReplacement: true,
  parseHTML: () => [{ tag: 'br' }],
  renderHTML: ({ HTMLAttributes }) => ['br', HTMLAttributes],
  renderText: () => '\n',
  addKeyboardShortcuts() {
    const insert = () =>
      this.editor.commands.first(({ commands }) => [
        () => commands.exitCode(),
        () => commands.insertContent({ type: this.name }),
      ]);
    return { 'Shift-Enter': insert, 'Mod-Enter': insert };
  },
});

const createMark = (name: string, selector: string, tag: string, shortcut?: string) =>
  Mark.create({
    name,
    // Several elements of one kind can lie in each other.
    excludes: name === 'link' ? 'link' : '',
    inclusive: name !== 'link',
    parseHTML: () => [{ tag: selector }],
    renderHTML: ({ mark, HTMLAttributes }) => [mark.attrs['tag'] || tag, HTMLAttributes, 0],
    addKeyboardShortcuts() {
      return shortcut ? { [shortcut]: () => this.editor.commands.toggleMark(name) } : {};
    },
  });

const Link = createMark('link', 'a[href]', 'a');
const Bold = createMark('bold', 'strong, b', 'strong', 'Mod-b');
const Italic = createMark('italic', 'em, i', 'em', 'Mod-i');
const Style = createMark('style', STYLE_SELECTOR, 'span');

/** What can't be edited here: pictures, players, formulas as elements, and all that nobody has thought of. */
const createKept = (name: 'kept' | 'keptBlock', owner: SiteFileOwner) => {
  const isInline = name === 'kept';
  const tag = isInline ? 'core-kept' : 'core-kept-block';

  return Node.create({
    name,
    group: isInline ? 'inline' : 'block',
    inline: isInline,
    atom: true,
    draggable: true,
    parseHTML: () => [{ tag }],
    renderHTML: ({ HTMLAttributes }) => [tag, mergeAttributes(HTMLAttributes)],
    addAttributes: () => ({ html: { default: '' } }),
    addNodeView:
      () =>
      ({ node }) => {
        const dom = document.createElement(tag);
        void prepareContent(node.attrs['html'], owner).then((content) =>
          dom.replaceChildren(...content.childNodes),
        );

        return { dom, ignoreMutation: () => true };
      },
  });
};

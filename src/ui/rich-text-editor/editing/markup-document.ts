import { DOMParser, Fragment, type Node, type Schema } from '@tiptap/pm/model';

import { createInert, parseMarkup } from '../parse-markup';
import { isBlock, isSpace } from './element-kinds';
import { packMarkup, prepareMarkup } from './prepare-markup';
import { findComments, moveCommentsIntoText } from './comments';
import { MarkupSerializer } from './write-markup';

/**
 * Turns texts of a site into documents of the editor, and back. A block that nobody has changed is written as it came;
 * one that the document model can't hold without a loss is shown, and kept whole.
 */
export class MarkupDocument {
  readonly serializer: MarkupSerializer;
  private readonly parser: DOMParser;
  /** Blocks never change: an edit makes new ones. */
  private readonly written = new WeakMap<Node, string>();

  constructor(private readonly schema: Schema) {
    this.parser = DOMParser.fromSchema(schema);
    this.serializer = new MarkupSerializer(schema);
  }

  read(html: string): Node {
    const blocks = splitBlocks(parseMarkup(html)).map((nodes) => this.readBlock(nodes));

    return this.schema.topNodeType.createAndFill(null, blocks)!;
  }

  write(document: Node): string {
    const blocks = [...document.children];
    const last = blocks.at(-1)!;
    if (blocks.length > 1 && isUnused(last) && !blocks.at(-2)!.isTextblock) {
      // It is there so that one can write on below a table.
      blocks.pop();
    }

    return blocks
      .map((block, index) => {
        const isJoined = isBare(block) && (isBare(blocks[index - 1]) || isBare(blocks[index + 1]));
        return isJoined ? this.writeAnew(asParagraph(block)) : this.writeBlock(block);
      })
      .join('');
  }

  private readBlock(nodes: globalThis.Node[]): Node {
    const source = box(nodes);
    const html = source.innerHTML;
    const prepared = source.cloneNode(true) as HTMLElement;
    moveCommentsIntoText(prepared);
    prepareMarkup(prepared);

    const { children } = this.parser.parse(prepared);
    const isWhole =
      children.length === 1 && describe(this.toElement(children[0])) === describe(source);
    const block = isWhole ? children[0] : this.pack(nodes);
    this.written.set(block, html);

    return block;
  }

  private pack(nodes: globalThis.Node[]): Node {
    const pack = packMarkup(box(nodes).innerHTML, true);

    return this.parser.parse(box([pack])).firstChild!;
  }

  private writeBlock(block: Node): string {
    let html = this.written.get(block);
    if (html === undefined) {
      html = this.writeAnew(block);
      this.written.set(block, html);
    }

    return html;
  }

  private writeAnew(block: Node): string {
    return this.toElement(block).innerHTML;
  }

  private toElement(block: Node): HTMLElement {
    const element = createInert('body');
    element.append(
      this.serializer.serializeFragment(Fragment.from(block), { document: element.ownerDocument }),
    );

    return element;
  }
}

/** Each block with the space after it; text that stands between blocks is one too. */
function splitBlocks(content: HTMLElement): globalThis.Node[][] {
  const blocks: globalThis.Node[][] = [];
  const beforeFirst: globalThis.Node[] = [];
  let isInLine = false;
  for (const node of content.childNodes) {
    const isNew = isBlock(node) || !isInLine;
    if (blocks.length && (isSpace(node) || !isNew)) {
      blocks.at(-1)!.push(node);
    } else if (isSpace(node)) {
      beforeFirst.push(node);
    } else {
      blocks.push([...beforeFirst.splice(0), node]);
      isInLine = !isBlock(node);
    }
  }

  return blocks;
}

function box(nodes: globalThis.Node[]): HTMLElement {
  const element = createInert('body');
  element.append(...nodes.map((node) => node.cloneNode(true)));

  return element;
}

/** All that must not get lost: the text, and every element that says something, in any order. */
function describe(root: HTMLElement): string {
  const elements = Array.from(root.querySelectorAll('*'))
    .filter((element) => element.attributes.length || element.textContent || !isBlock(element))
    .map((element) => (element.cloneNode() as Element).outerHTML);

  return JSON.stringify([
    root.textContent.replace(/[ \t\r\n\f]+/g, ''),
    ...findComments(root)
      .map(({ data }) => data)
      .sort(),
    ...[...new Set(elements)].sort(),
  ]);
}

const isBare = (block?: Node) => block?.type.name === 'paragraph' && block.attrs['tag'] === '';

const isUnused = ({ type, attrs, content }: Node) =>
  type.name === 'paragraph' && attrs['tag'] === null && !content.size;

const asParagraph = ({ type, attrs, content, marks }: Node) =>
  type.create({ ...attrs, tag: 'p' }, content, marks);

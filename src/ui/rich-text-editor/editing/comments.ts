import { canEdit, isBlock, isSpace } from './element-kinds';

/** Elements in which no text stands. */
const FRAMES = 'ul, ol, table, thead, tbody, tfoot, tr';
const PARTS = 'li, thead, tbody, tfoot, tr, td, th';
/** Others that can't take anything. */
const CLOSED = 'br, caption, col, colgroup, hr, img, input';

export function findComments(root: Node): Comment[] {
  const walker = root.ownerDocument!.createTreeWalker(root, NodeFilter.SHOW_COMMENT);
  const comments: Comment[] = [];
  while (walker.nextNode()) {
    comments.push(walker.currentNode as Comment);
  }

  return comments;
}

/**
 * Some programs write what they need later into comments. Between blocks the document model has no room for them, and on
 * lines of their own they would be in the way of whoever writes, so they go into the text beside them.
 */
export function moveCommentsIntoText(root: Element): void {
  for (const comment of findComments(root)) {
    const before = findNeighbour(comment, 'previousSibling');
    const after = findNeighbour(comment, 'nextSibling');
    if (isFrame(comment.parentElement!) && before) {
      findText(before, 'lastElementChild').append(comment);
    } else if (isFrame(comment.parentElement!) && after) {
      findText(after, 'firstElementChild').prepend(comment);
    }
  }
}

const isFrame = (element: Element) =>
  element.matches(FRAMES) || Array.from(element.children).some(isBlock);

/** The block beside the comment, if nothing else stands between them. */
function findNeighbour(
  comment: Comment,
  direction: 'previousSibling' | 'nextSibling',
): Element | undefined {
  let node = comment[direction];
  while (node && isSpace(node)) {
    node = node[direction];
  }

  return node instanceof Element && (node.matches(PARTS) || (isBlock(node) && canEdit(node)))
    ? node
    : undefined;
}

function findText(block: Element, end: 'firstElementChild' | 'lastElementChild'): Element {
  const inner = isFrame(block) ? block[end] : undefined;

  return inner && !inner.matches(CLOSED) ? findText(inner, end) : block;
}

import { CoreText } from '@/services/text/text';

/** Marks a text wherever it occurs, in capitals or not. */
export function highlight(container: Element, text: string): void {
  const pattern = new RegExp(`(${CoreText.escapeForRegex(text)})`, 'i');
  const walker = document.createTreeWalker(container, NodeFilter.SHOW_TEXT);
  const nodes: Text[] = [];
  while (walker.nextNode()) {
    nodes.push(walker.currentNode as Text);
  }

  for (const node of nodes) {
    // Every second part is a found one.
    const parts = node.data.split(pattern);
    if (parts.length > 1) {
      parts.forEach((part, index) => node.before(index % 2 ? mark(part) : part));
      node.remove();
    }
  }
}

function mark(text: string): HTMLElement {
  const element = document.createElement('mark');
  element.textContent = text;

  return element;
}

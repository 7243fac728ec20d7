/** The addresses of pictures that this app shows have a key. It opens all files of the person who copies them. */
export const withoutFileKeys = (text: string): string =>
  text.replace(/\/tokenpluginfile\/[^/?#\s"']+/g, '/pluginfile');

/** From there, Firefox saves a dragged picture. Nobody else may change it, but it can be taken out. */
const FIREFOX_SAVES = 'application/x-moz-file-promise-url';

/**
 * Pictures stand in texts with the key that opens all files of whoever reads them. People pass on what they copy, so that has the
 * addresses that the site has written.
 */
export function keepKeysOfFiles(): void {
  document.addEventListener('copy', (event) => {
    const selection = getSelection();
    // In Firefox, the page keeps its selection while somebody copies from a field.
    const isOfField = event.target instanceof Element && event.target.matches('input, textarea');
    if (event.defaultPrevented || !event.clipboardData || !selection || isOfField) {
      return;
    }
    // Nothing loads or plays there. In the body, the app's own elements would begin to work.
    const copied = document.implementation.createHTMLDocument().createElement('div');
    // Firefox has several ranges, as it leaves out what can't be selected.
    for (let index = 0; index < selection.rangeCount; index++) {
      copied.append(contentsOf(selection.getRangeAt(index)));
    }
    const former = copied.innerHTML;
    for (const name of ['src', 'poster']) {
      for (const file of copied.querySelectorAll(`[data-written-${name}]`)) {
        file.setAttribute(name, file.getAttribute(`data-written-${name}`)!);
        file.removeAttribute(`data-written-${name}`);
      }
    }
    const html = withoutFileKeys(copied.innerHTML);
    if (html !== former) {
      event.clipboardData.setData('text/html', html);
      event.clipboardData.setData('text/plain', selection.toString());
      event.preventDefault();
    }
  });
  // Browsers have told by now what is dragged: a picture, with its address, or all that is selected.
  document.addEventListener('dragstart', ({ dataTransfer }) => {
    for (const type of dataTransfer?.types ?? []) {
      const former = dataTransfer!.getData(type);
      const dragged = withoutFileKeys(former);
      if (dragged !== former && type === FIREFOX_SAVES) {
        dataTransfer!.clearData(type);
      } else if (dragged !== former) {
        dataTransfer!.setData(type, dragged);
      }
    }
  });
}

/** Rows and entries come with their table or list: elsewhere, they would be a single line. */
function contentsOf(range: Range): Node {
  let contents: Node = shownContentsOf(range);
  let around = range.commonAncestorContainer as Element | null;
  while (around?.matches?.('table, thead, tbody, tfoot, tr, ul, ol')) {
    const box = around.cloneNode();
    box.appendChild(contents);
    contents = box;
    around = around.parentElement;
  }

  return contents;
}

/**
 * Without what is hidden between the selected words, such as the pages of other tabs, or can't be selected: formulas have a second
 * writing for screen readers.
 */
function shownContentsOf(range: Range): DocumentFragment {
  const contents = range.cloneContents();
  const around = range.commonAncestorContainer as Partial<ParentNode>;
  const originals = [...(around.querySelectorAll?.('*') ?? [])].filter((element) =>
    range.intersectsNode(element),
  );
  contents.querySelectorAll('*').forEach((copy, index) => {
    const style = getComputedStyle(originals[index]);
    // Safari knows only this name.
    const isSelectable = style.getPropertyValue('-webkit-user-select') !== 'none';
    if (style.display === 'none' || style.visibility === 'hidden' || !isSelectable) {
      copy.remove();
    }
  });

  return contents;
}

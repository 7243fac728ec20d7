/** Markup as elements of a document of their own: nothing there loads or runs, and nothing of it is shown. */
export function parseMarkup(html: string): HTMLElement {
  // Without the tag, what stands first could land in the head of the document.
  return new DOMParser().parseFromString(`<body>${html}`, 'text/html').body;
}

/** New elements where nothing loads or runs. One document for all: each would take longer than most texts. */
const inert = document.implementation.createHTMLDocument();

export const createInert = (tag: string) => inert.createElement(tag);

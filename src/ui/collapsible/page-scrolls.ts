/** Calls back at each scroll of content inside the page, also of inner pages that come later. Answers how to stop. */
export function scrollsInside(page: Element, callback: (scroll: HTMLElement) => void): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  const known = new WeakSet<Element>();

  const find = async () => {
    for (const content of page.querySelectorAll('ion-content')) {
      if (!known.has(content)) {
        known.add(content);
        const scroll = await content.getScrollElement();
        scroll.addEventListener('scroll', () => callback(scroll), { passive: true, signal });
      }
    }
  };
  // Inner pages tell nobody but themselves that they enter, so the event has to be caught on its way down.
  page.addEventListener('ionViewDidEnter', find, { capture: true, signal });
  void find();

  return () => listeners.abort();
}

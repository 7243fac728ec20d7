/** The element that scrolls the page's content around an element; nothing when there is none. */
export async function findPageScroll(element: Element): Promise<HTMLElement | undefined> {
  return element.closest<HTMLIonContentElement>('ion-content')?.getScrollElement?.();
}

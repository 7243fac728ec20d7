import { UiZone } from '@/platform/ui-zone';
import { findPageScroll } from '@/ui/loading/page-scroll';

/** How far off the screen something begins to be near: as much as the screen is high. */
const MARGIN = '100% 0px';

interface Watch {
  observer: IntersectionObserver;
  callbacks: Map<Element, () => void>;
}

const watches = new WeakMap<Element, Watch>();

/**
 * Calls back once the element comes near the part of its page that people see. Answers how to stop waiting. Long lists
 * draw only the names of what is far away.
 */
export function whenNearScreen(element: Element, callback: () => void): () => void {
  let watch: Watch | undefined;
  let isStopped = false;
  void findPageScroll(element).then((scroll) => {
    if (!isStopped) {
      watch = watchIn(scroll);
      watch.callbacks.set(element, callback);
      watch.observer.observe(element);
    }
  });

  return () => {
    isStopped = true;
    watch?.callbacks.delete(element);
    watch?.observer.unobserve(element);
  };
}

/** One for each page: hundreds of elements share it. */
function watchIn(scroll: Element = document.documentElement): Watch {
  const known = watches.get(scroll);
  if (known) {
    return known;
  }

  const callbacks = new Map<Element, () => void>();
  const observer = new IntersectionObserver(
    (entries) => {
      const near = entries.filter(({ isIntersecting }) => isIntersecting);
      if (near.length) {
        UiZone.run(() =>
          near.forEach(({ target }) => {
            observer.unobserve(target);
            callbacks.get(target)?.();
            callbacks.delete(target);
          }),
        );
      }
    },
    { root: scroll === document.documentElement ? null : scroll, rootMargin: MARGIN },
  );
  const watch = { observer, callbacks };
  watches.set(scroll, watch);

  return watch;
}

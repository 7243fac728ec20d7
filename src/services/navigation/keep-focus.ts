import { UiZone } from '@/platform/ui-zone';
import { FocusPlace, isFocusLost } from './focus-place';

/** What lies over the page. Each has a focus of its own. */
const LAYERS = 'dialog:modal, ion-modal, ion-popover';
/** Whoever takes something away may have a better place for the focus: in milliseconds. */
const PATIENCE = 100;

/** Where the focus was last, in the page and in each layer above it. */
const places = new WeakMap<Element, FocusPlace>();
const changes = new MutationObserver(() => lookSoon());
let timer: ReturnType<typeof setTimeout> | undefined;

/**
 * Whoever uses a keyboard or a screen reader goes on where they were: when what has the focus is taken away, such as
 * something deleted or a button that has done its work, the next row gets it, or the heading above. Between two screens,
 * `followScreens` does so.
 */
export function keepFocus(): void {
  UiZone.runOutside(() => {
    document.addEventListener('focusin', notePlace);
    // Somebody has left it by a tap beside all controls.
    document.addEventListener('click', () => isFocusLost() && places.delete(findLayer()), true);
    for (const event of ['focusout', 'close', 'ionModalDidDismiss', 'ionPopoverDidDismiss']) {
      document.addEventListener(event, lookSoon, true);
    }
    if (!isFocusLost()) {
      notePlace();
    }
  });
}

function notePlace(): void {
  const place = new FocusPlace();
  places.set(findLayer(), place);
  changes.disconnect();
  place.elements.forEach((element, index) =>
    // A button may rest while it works.
    changes.observe(element, index ? { childList: true } : { attributeFilter: ['disabled'] }),
  );
}

function lookSoon(event?: Event): void {
  clearTimeout(timer);
  timer = setTimeout(() => {
    const place = places.get(findLayer());
    const isLeft = event?.type === 'focusout' && place?.isThere;
    if (place && isFocusLost() && !isLeft && !place.isDisabled) {
      place.focus();
    }
  }, PATIENCE);
}

function findLayer(): Element {
  return [...document.querySelectorAll(LAYERS)].findLast(isOpen) ?? document.body;
}

const isOpen = (layer: Element) => layer.checkVisibility();

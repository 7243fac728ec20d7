import { CoreWait } from '@/services/util/wait';

/** Phones would open their keyboard for them. */
const TEXT_FIELDS = 'input, textarea, [contenteditable="true"]';
export const HEADINGS = 'h1, h2, h3, h4, h5, h6';
/** What may stand beside others of its name and still isn't one row of a list. */
const NO_ROWS = 'div:not([role=listitem]), span, form, a, button, ion-button, .ion-page';

/** In milliseconds. */
const LONGEST_SLIDE = 1000;

/** An element around what has the focus, or that itself, and where it stands. */
interface Step {
  element: Element;
  parent: Element;
  index: number;
}

/** Where the focus is. It leads back there, and when that is gone, to what is nearest. */
export class FocusPlace {
  private readonly focused = findFocused();
  private readonly steps: Step[] = [];

  constructor() {
    let element = document.activeElement;
    while (element?.parentElement) {
      const parent: Element = element.parentElement;
      this.steps.push({ element, parent, index: [...parent.children].indexOf(element) });
      element = parent;
    }
  }

  /** What has the focus, without what lies inside a control of the kit, and all elements around it. */
  get elements(): Element[] {
    return this.steps.map(({ element }) => element);
  }

  /** Whether it can still be seen. */
  get isThere(): boolean {
    return isShown(this.focused);
  }

  /** Whether it can't be used just now. */
  get isDisabled(): boolean {
    return this.isThere && this.focused.matches(':disabled');
  }

  /** Leads the focus there; else to the row that has come in its place, or to the heading above. No text field gets it. */
  focus(): void {
    if (!this.isThere) {
      const last = this.steps.find(({ parent }) => isShown(parent));
      const target = last && (findRow(last) ?? findHeading(last));
      if (target) {
        focusForReading(target);
      }
    } else if (!this.focused.matches(TEXT_FIELDS)) {
      focusForReading(this.focused);
    }
  }
}

/** What has the focus. Many controls have it inside. */
export function findFocused(): HTMLElement {
  let focused = document.activeElement;
  while (focused?.shadowRoot?.activeElement) {
    focused = focused.shadowRoot.activeElement;
  }

  return focused as HTMLElement;
}

/** Whether nothing has the focus. */
export const isFocusLost = () =>
  !document.activeElement || document.activeElement === document.body;

/** Leads the focus to what people read, such as a heading or a row, or to a control. */
export function focusForReading(element: HTMLElement): void {
  const target = element.shadowRoot?.querySelector<HTMLElement>('button, a') ?? element;
  if (target.tabIndex < 0 && !target.hasAttribute('tabindex')) {
    target.tabIndex = -1;
    // Else later taps would bring the focus here. In another window, people haven't left it.
    target.onblur = () => document.activeElement !== target && target.removeAttribute('tabindex');
  }
  target.focus({ preventScroll: true });
}

/** Resolves once what was chosen in a modal can have the focus: the modal keeps it until it has slid away. */
export const untilModalsAreGone = () =>
  CoreWait.waitFor(() => !document.querySelector('ion-modal'), { timeout: LONGEST_SLIDE });

/** Whether people can see it, once they have scrolled there. */
export const isShown = (element: Element) => element.checkVisibility({ visibilityProperty: true });

function findRow({ element, parent, index }: Step): HTMLElement | undefined {
  const row = parent.children[index] ?? parent.lastElementChild;
  const isOther = row?.localName === element.localName && row !== element;

  return isOther && !element.matches(NO_ROWS) && isShown(row) ? (row as HTMLElement) : undefined;
}

/** The last one before the place, in the smallest part of the page that has any. */
function findHeading({ parent, index }: Step): HTMLElement | undefined {
  const next = parent.children[index] ?? parent;
  for (let part: Element | null = parent; part; part = part.parentElement) {
    const headings = [...part.querySelectorAll<HTMLElement>(HEADINGS)].filter(isShown);
    if (headings.length) {
      const isBefore = (heading: Element) =>
        heading.compareDocumentPosition(next) & Node.DOCUMENT_POSITION_FOLLOWING;

      return headings.findLast(isBefore) ?? headings[0];
    }
  }

  return undefined;
}

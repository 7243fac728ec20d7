const STORED = 'last-menu';

/** A part of the main menu as people saw it last: where it was, and how it looked. */
export interface DrawnPart {
  left: number;
  /** From the upper edge of the window, or from the lower one for the tabs at the bottom. */
  top?: number;
  bottom?: number;
  width: number;
  height: number;
  look: Partial<CSSStyleDeclaration>;
  text?: string;
  /** The source of an icon, which takes the colour of the text. */
  icon?: string;
  /** The place of the tab that this part belongs to. */
  tab?: number;
}

/** The main menu as it was when the app last ran. It stands in for the menu until that is there. */
export interface MenuDrawing {
  /** The address of its first page. */
  path: string;
  screen: string;
  parts: DrawnPart[];
}

/** On another screen, or under other colours, the menu looks different. */
export function describeScreen(): string {
  const isDark = matchMedia('(prefers-color-scheme: dark)').matches;

  return `${innerWidth} ${devicePixelRatio} ${isDark ? 'dark' : 'light'}`;
}

/** Draws the menu that this start will come to. Runs before anything else of the app is there. */
export function drawLastMenu(): void {
  const start = document.getElementById('start');
  const drawing = readDrawing();
  if (!start || !drawing) {
    return;
  }

  start.className = 'last-menu';
  // The words for a start that takes long stay.
  start.querySelector('svg')?.remove();
  start.prepend(...drawing.parts.map(draw));
  start.onclick = ({ target }) => {
    const tab = (target as HTMLElement).dataset['tab'];
    if (tab) {
      start
        .querySelectorAll<HTMLElement>('[data-tab]')
        .forEach((part) => part.classList.toggle('tapped', part.dataset['tab'] === tab));
    }
  };
}

export function storeDrawing(drawing: MenuDrawing): void {
  try {
    localStorage.setItem(STORED, JSON.stringify(drawing));
  } catch {
    // The next start begins without it.
  }
}

export function forgetDrawing(): void {
  localStorage.removeItem(STORED);
}

function readDrawing(): MenuDrawing | undefined {
  try {
    const drawing = JSON.parse(localStorage.getItem(STORED) ?? '') as MenuDrawing;
    // Each address above that page leads on to it.
    const leadsThere = `${drawing.path}/`.startsWith(`${location.pathname.replace(/\/$/, '')}/`);

    return leadsThere && drawing.screen === describeScreen() ? drawing : undefined;
  } catch {
    return undefined;
  }
}

function draw({ left, top, bottom, width, height, look, text, icon, tab }: DrawnPart): HTMLElement {
  const part = document.createElement('div');
  part.className = 'part';
  // Readers of the screen wait for the menu itself.
  part.ariaHidden = 'true';
  const px = (value?: number) => (value === undefined ? '' : `${value}px`);
  Object.assign(part.style, look, {
    left: px(left),
    top: px(top),
    bottom: px(bottom),
    width: px(width),
    height: px(height),
  });
  part.textContent = text ?? '';
  if (icon) {
    const mask = `url("data:image/svg+xml,${encodeURIComponent(icon)}") center / contain no-repeat`;
    Object.assign(part.style, { background: 'currentColor', mask });
  }
  if (tab !== undefined) {
    part.dataset['tab'] = String(tab);
  }

  return part;
}

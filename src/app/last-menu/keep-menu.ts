import { debounceTime } from 'rxjs';

import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { describeScreen, type DrawnPart, type MenuDrawing, storeDrawing } from './menu-drawing';
import { menuButtons } from './replace-drawing';

/** In which a page gets its looks, in milliseconds. */
const REST = 1000;

const LOOK = [
  'backgroundColor',
  'color',
  'font',
  'textAlign',
  'whiteSpace',
  'borderRadius',
  'borderTop',
  'borderBottom',
  'borderLeft',
  'borderRight',
] as const;

/** Remembers how the main menu looks, so that the next start can show it before the app is there. */
export function keepLastMenu(): void {
  const keep = async () => {
    // The menu's address leads on to its first page, which may take a while to load.
    await CoreNavigator.waitForNavigation();
    const drawing = drawMenu();
    if (drawing) {
      storeDrawing(drawing);
    }
  };
  void keep();
  // Not when the app is left: phones then show it in other colours for a moment.
  CoreNavigator.pageChanges.pipe(debounceTime(REST)).subscribe(() => void keep());
}

/** Nothing unless the first tab shows its first page: that is where the app begins. */
function drawMenu(): MenuDrawing | undefined {
  const buttons = [...menuButtons()];
  const bar = buttons[0]?.closest('nav');
  const header = [...document.querySelectorAll('#mainmenu-page ion-header')].find(isShown);
  if (
    !CoreSites.isLoggedIn() ||
    CoreNavigator.canGoBack() ||
    !bar ||
    !header ||
    buttons[0].ariaSelected !== 'true' ||
    !isShown(bar)
  ) {
    return undefined;
  }

  const isAtBottom = bar.getBoundingClientRect().top > 0;
  const toolbar = header.querySelector('ion-toolbar');
  const title = [...header.querySelectorAll('h1, h1 *')].findLast(
    (element) => isShown(element) && element.textContent.trim(),
  );

  return {
    path: location.pathname,
    screen: describeScreen(),
    parts: [
      partOf(document.body),
      partOf(header),
      partOf(toolbar?.shadowRoot?.querySelector('.toolbar-background')),
      partOf(title, { text: title?.textContent.trim() }),
      partOf(bar, {}, isAtBottom),
      ...buttons.flatMap((element, tab) => [
        partOf(element, { tab }, isAtBottom),
        partOf(element.querySelector('.core-tab-icon'), { tab }, isAtBottom),
        partOf(element.querySelector('.core-tab-label'), { tab }, isAtBottom),
      ]),
    ].filter((part) => !!part),
  };
}

function partOf(
  element: Element | null | undefined,
  more: Partial<DrawnPart> = {},
  isAtBottom = false,
): DrawnPart | undefined {
  if (!element || !isShown(element)) {
    return undefined;
  }
  const { left, top, bottom, width, height } = element.getBoundingClientRect();
  const style = getComputedStyle(element);
  const icon = element.shadowRoot?.querySelector('svg');
  const isLabel = element.className.includes('label');

  return {
    left,
    ...(isAtBottom ? { bottom: innerHeight - bottom } : { top }),
    width,
    height,
    look: Object.fromEntries(LOOK.map((name) => [name, style[name]])),
    ...(icon && { icon: new XMLSerializer().serializeToString(icon) }),
    ...(isLabel && { text: element.textContent.trim() }),
    ...more,
  };
}

function isShown(element: Element): boolean {
  return element.checkVisibility({ opacityProperty: true, visibilityProperty: true });
}

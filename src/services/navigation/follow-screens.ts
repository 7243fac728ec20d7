import { UiZone } from '@/platform/ui-zone';
import { CoreConstants } from '@/services/constants';
import { focusForReading, FocusPlace, isFocusLost, isShown } from './focus-place';

/** What fills the window, or what the tabs leave of it. Other pages are a part of one, such as an item beside its list. */
const SCREENS = 'ion-app > ion-router-outlet > *, #mainmenu-page > ion-router-outlet > *';

/** Where the focus was when somebody left a screen. */
const lastPlaces = new WeakMap<Element, FocusPlace>();
const headerChanges = new MutationObserver(nameScreen);
let shown: Element | undefined;
let left: Element | undefined;
/** Whether the focus goes to the heading, once that is there. */
let isNew = false;

/**
 * Has the window's title name each screen, and leads the focus there, which would else be lost with the screen before: to
 * the heading of a new one, and back to where somebody has left a former one.
 */
export function followScreens(): void {
  UiZone.runOutside(() => {
    listen('ionViewWillLeave', leave);
    listen('ionViewDidEnter', enter);
    follow([...document.querySelectorAll(SCREENS)].findLast((screen) => screen.checkVisibility()));
  });
}

function listen(event: string, react: (screen: Element) => void): void {
  const hear = ({ target }: Event) =>
    target instanceof Element && target.matches(SCREENS) && react(target);
  document.addEventListener(event, hear, true);
}

function leave(screen: Element): void {
  left = screen;
  if (screen.contains(document.activeElement)) {
    lastPlaces.set(screen, new FocusPlace());
  }
}

function enter(screen: Element): void {
  if (isLeftBehind()) {
    lastPlaces.get(screen)?.focus();
  }
  // The first one of all leaves the focus where the browser has it.
  isNew = !!left && isLeftBehind();
  follow(screen);
}

function follow(screen?: Element): void {
  shown = screen;
  headerChanges.disconnect();
  const header = screen?.querySelector('ion-header:has(h1)') ?? screen;
  if (header) {
    // Its class changes when a large title comes.
    const attributeFilter = ['class'];
    const changes = { childList: true, characterData: true, subtree: true, attributeFilter };
    headerChanges.observe(header, changes);
    nameScreen();
  }
}

function nameScreen(): void {
  const headings = [...(shown?.querySelectorAll('h1') ?? [])].filter((one) =>
    one.textContent.trim(),
  );
  const name = headings[0]?.textContent.trim();
  document.title = [name, CoreConstants.CONFIG.appname].filter(Boolean).join(' - ');

  if (!isNew) {
    return;
  }
  // A header that leaves its title to a large one shows it only later.
  const heading = headings.find((one) => !one.closest('ion-header[collapsible]') && isShown(one));
  if (heading) {
    isNew = false;
    if (isLeftBehind()) {
      focusForReading(heading);
    }
  }
}

/** The account's menu gives the focus back to its button beside the tabs, also when a page was chosen there. */
const isLeftBehind = () =>
  isFocusLost() ||
  !!left?.contains(document.activeElement) ||
  !!document.activeElement?.matches('.mainmenu-tabs [aria-haspopup]');

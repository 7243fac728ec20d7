import { CoreWait } from '@/services/util/wait';

/** For the menu, in milliseconds. */
const LONGEST_WAIT = 10_000;

/** The buttons of the main menu itself. */
export const menuButtons = () =>
  document.querySelectorAll<HTMLElement>('page-core-mainmenu .mainmenu-tabs [role="tab"]');

/** Takes away what the page showed until now: at once, or when the menu is there that was drawn. */
export async function removeStart(): Promise<void> {
  const start = document.getElementById('start');
  if (start?.className === 'last-menu') {
    await CoreWait.waitFor(() => !isMenuComing(), { timeout: LONGEST_WAIT });
    const tab = start.querySelector<HTMLElement>('.tapped')?.dataset['tab'];
    if (tab && start.isConnected) {
      menuButtons()[Number(tab)]?.click();
    }
  }
  start?.remove();
}

function isMenuComing(): boolean {
  return (
    !!document.querySelector('page-core-mainmenu') &&
    !(menuButtons().length && document.querySelector('#mainmenu-page h1:not(:empty)'))
  );
}

import { CoreMainMenu } from '../main-menu';

/** The panels about the person's accounts open beside the picture that opens them. */
export function accountPanelClass(): string {
  const isBesideMenu = CoreMainMenu.tabsPlacement === 'side';

  return `core-modal-lateral-sm ${isBesideMenu ? 'core-modal-lateral-start' : ''}`;
}

import { CoreRoleTabBase, type CoreSelectableTab } from '@/ui/role-tab';
import type { CoreMainMenuPage } from './mainmenu-page';

/** Arrow keys along the tabs of the main menu. */
export class CoreMainMenuRoleTab extends CoreRoleTabBase<CoreMainMenuPage> {
  override getSelectableTabs(): CoreSelectableTab[] {
    const { tabs, morePageName } = this.componentInstance;

    return [...tabs.map(({ page }) => page), morePageName].map((page) => ({
      id: page,
      findIndex: page,
    }));
  }

  override isHorizontal(): boolean {
    return this.componentInstance.tabsPlacement === 'bottom';
  }

  override selectTab(page: string): void {
    this.componentInstance.select(page);
  }
}

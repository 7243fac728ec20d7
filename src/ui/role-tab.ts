import { CorePlatform } from '@/platform/platform';

export interface CoreSelectableTab {
  id: string;
  /** What `selectTab` takes. */
  findIndex: string;
}

/**
 * Lets the arrow keys move along a row of tabs, as people with a keyboard or a screen reader expect. The buttons stand
 * in a "tablist", in the order of `getSelectableTabs`, and only the selected one has tab index 0.
 */
export abstract class CoreRoleTabBase<Host = unknown> {
  constructor(protected readonly componentInstance: Host) {}

  abstract getSelectableTabs(): CoreSelectableTab[];
  abstract isHorizontal(): boolean;
  abstract selectTab(id: string): void;

  /** Keeps the page from scrolling by a key that moves along the tabs. */
  keyDown(tabId: string, event: KeyboardEvent): void {
    if (this.findTarget(tabId, event.key) >= 0) {
      event.preventDefault();
      event.stopPropagation();
    }
  }

  keyUp(tabId: string, event: KeyboardEvent): void {
    const target = this.findTarget(tabId, event.key);
    if (target < 0) {
      return;
    }

    event.stopPropagation();
    const row = (event.target as Element).closest('[role="tablist"]');
    const buttons = row?.querySelectorAll<HTMLElement>('[role="tab"]:not([hidden])');
    buttons?.[target]?.focus();
    this.selectTab(this.getSelectableTabs()[target].findIndex);
  }

  /** The place of the tab to which the key leads, or -1. */
  private findTarget(tabId: string, key: string): number {
    const tabs = this.getSelectableTabs();
    const index = tabs.findIndex(({ id }) => id === tabId);
    const [back, on] = !this.isHorizontal()
      ? ['ArrowUp', 'ArrowDown']
      : CorePlatform.isRTL
        ? ['ArrowRight', 'ArrowLeft']
        : ['ArrowLeft', 'ArrowRight'];

    switch (key) {
      case back:
        return (index - 1 + tabs.length) % tabs.length;
      case on:
        return (index + 1) % tabs.length;
      case 'Home':
        return 0;
      case 'End':
        return tabs.length - 1;
      default:
        return -1;
    }
  }
}

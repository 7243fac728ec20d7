import {
  CoreSettingsDelegate,
  type CoreSettingsDisplayData,
  type CoreSettingsPageData,
} from '@/services/delegates/settings-delegate';
import { CorePagedItemsSource } from '@/services/lists/paged-items-source';

/** The preferences of the current site. Those with a page of their own are the items. */
export class CoreSettingsHandlersSource extends CorePagedItemsSource<CoreSettingsPageData> {
  /** All of them, switches too. */
  handlers: CoreSettingsDisplayData[] = [];

  async loadPageItems() {
    await CoreSettingsDelegate.ready();
    this.handlers = CoreSettingsDelegate.getHandlers();

    return { items: this.handlers.filter((handler) => 'page' in handler) };
  }

  getItemPath({ page }: CoreSettingsPageData): string {
    return page;
  }

  override getItemQueryParams({ params = {} }: CoreSettingsPageData) {
    return params;
  }
}

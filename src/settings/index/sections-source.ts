/*
 * Feeds the fixed list of settings sections to a paged list, with their paths and parameters.
 */
import { CorePagedItemsSource } from '@/services/lists/paged-items-source';
import { type CoreSettingsSectionEntry, settingsSections } from '../sections';

export class CoreSettingsSectionsSource extends CorePagedItemsSource<CoreSettingsSectionEntry> {
  async loadPageItems() {
    return { items: settingsSections };
  }

  getItemPath({ path }: CoreSettingsSectionEntry): string {
    return path;
  }

  /**
   * A section without params gives an empty object, not undefined.
   */
  override getItemQueryParams({ params = {} }: CoreSettingsSectionEntry) {
    return params;
  }
}

import { Directive } from '@angular/core';

import type { CoreActivityProvider } from '@/services/course/activity-provider';
import type {
  CoreItemInActivity,
  CoreWrittenItemsSource,
} from '@/services/course/written-items-source';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { siteIdOf } from '@/services/sync/item-ids';
import { CoreActivityEditorPage } from './activity-editor-page';

/**
 * The base of the pages where people write such items, or change them. The route names the item as ":slug", or none for a new
 * one. A subclass has the form and its `editor`, whose `read` is `readOnSite`.
 */
@Directive()
export abstract class CoreWrittenEditorPage<
  Source extends CoreWrittenItemsSource,
> extends CoreActivityEditorPage<CoreItemInActivity<Source>['activity']> {
  protected abstract readonly source: Source;

  protected readonly itemId = CoreNavigator.getRouteParam<string>('slug');

  protected get provider(): CoreActivityProvider {
    return this.source.provider;
  }

  protected readonly pathOf = (slug: string): string => this.source.pathOf(slug);

  protected async fetchContent(): Promise<CoreItemInActivity<Source>['activity']> {
    const activity = await this.source.readActivity({ siteId: this.siteId });
    await this.openEditor(activity.id, activity.canadd);

    return activity;
  }

  /** The item as the site has it now, to be changed; nothing for what it doesn't have yet. */
  protected async readOnSite(slug: string): Promise<CoreItemInActivity<Source>['item']['onSite']> {
    if (!siteIdOf(slug)) {
      return undefined;
    }
    const readingStrategy = CoreSitesReadingStrategy.SERVER_FIRST;
    const found = await this.source.readItem(slug, { siteId: this.siteId, readingStrategy });
    if (!found?.item.canedit) {
      throw new CoreError(
        Translate.instant(found ? 'core.course.cannotedititem' : 'core.course.itemgone'),
      );
    }

    return found.item.onSite;
  }
}

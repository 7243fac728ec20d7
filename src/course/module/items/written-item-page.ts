import { Directive } from '@angular/core';

import type {
  CoreItemInActivity,
  CoreWrittenItemsSource,
} from '@/services/course/written-items-source';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { siteIdOf } from '@/services/sync/item-ids';
import type { CoreBesideList } from '@/ui/split-view/beside-list';
import { CoreDeletableItemPage } from './deletable-item-page';

/**
 * The base of the screens of items that people write, maybe without a connection. The route names the item as ":slug". A
 * subclass says how it looks:
 *
 *     <core-item [page]="this" [name]="content()?.item?.concept" [written]="content()?.item" (edit)="edit()">
 *       <core-format-text [text]="content()!.item.definition" … />
 *       <core-reactions after … />
 *     </core-item>
 */
@Directive()
export abstract class CoreWrittenItemPage<
  Source extends CoreWrittenItemsSource,
> extends CoreDeletableItemPage<CoreItemInActivity<Source>> {
  abstract override readonly beside: CoreBesideList & { readonly source: Source };

  /** The site's id of the item, or that under which it waits. */
  private slug = CoreNavigator.getRouteParam<string>('slug')!;
  private isSeen = false;

  /** Tells the site that somebody reads an item that it has; once in the page's life. */
  protected async logView(_content: CoreItemInActivity<Source>): Promise<void> {}

  protected async edit(): Promise<void> {
    await this.openItem(`${this.beside.source.pathOf(this.slug)}/edit`);
  }

  protected async fetchContent(
    _refresh?: boolean,
    strategy?: CoreSitesReadingStrategy,
  ): Promise<CoreItemInActivity<Source>> {
    const { siteId } = this;
    const { source } = this.beside;
    // It may have been sent since the page was opened.
    this.slug = await this.findSent(source.work, this.slug, (slug) => source.pathOf(slug));
    // What is stored may be older than the item.
    for (const readingStrategy of [strategy, CoreSitesReadingStrategy.SERVER_FIRST]) {
      const content = await source.readItem(this.slug, { siteId, readingStrategy });
      if (content) {
        return content as CoreItemInActivity<Source>;
      }
    }
    throw new CoreError(Translate.instant('core.course.itemgone'));
  }

  protected override async afterLoad(): Promise<void> {
    const content = this.content()!;
    if (!this.isSeen && siteIdOf(this.slug)) {
      this.isSeen = true;
      await this.logView(content);
    }
  }
}

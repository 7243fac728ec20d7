import { Directive } from '@angular/core';

import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { siteIdOf } from '@/services/sync/item-ids';
import type { CoreOfflineWork } from '@/services/sync/offline-send';
import type { CoreWrittenItem } from '@/ui/list/item';
import type { CorePageReadOptions } from '@/ui/page-content/page-content';
import { CoreActivityItemPage } from './activity-item-page';

/**
 * The base of the screens of items that people write, maybe without a connection. A subclass reads the item, with whatever
 * else the screen shows, and says how it looks:
 *
 *     <core-item [page]="this" [name]="content()?.item?.concept" [written]="content()?.item" (edit)="edit()">
 *       <core-format-text [text]="content()!.item.definition" … />
 *       <core-reactions after … />
 *     </core-item>
 */
@Directive()
export abstract class CoreWrittenItemPage<
  Content extends { item: CoreWrittenItem },
> extends CoreActivityItemPage<Content> {
  /** What names the item in the page's path: the site's id, or that under which it waits. */
  protected abstract slug: string;
  /** How it is sent. */
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  protected abstract readonly work: CoreOfflineWork<any>;
  /** The path at which people read an item: `entry/12`. */
  protected abstract readonly pathOf: (slug: string) => string;

  private isSeen = false;

  /** Reads the item as the site has it, with what waits here; nothing where it isn't there. */
  protected abstract readItem(
    slug: string,
    options: CorePageReadOptions,
  ): Promise<Content | undefined>;

  /** Tells the site that somebody reads an item that it has; once in the page's life. */
  protected async logView(_content: Content): Promise<void> {}

  protected async edit(): Promise<void> {
    await this.openItem(`${this.pathOf(this.slug)}/edit`);
  }

  protected async fetchContent(
    _refresh?: boolean,
    strategy?: CoreSitesReadingStrategy,
  ): Promise<Content> {
    const { siteId, work, pathOf } = this;
    // It may have been sent since the page was opened.
    this.slug = await this.findSent(work, this.slug, pathOf);
    // What is stored may be older than the item.
    for (const readingStrategy of [strategy, CoreSitesReadingStrategy.SERVER_FIRST]) {
      const content = await this.readItem(this.slug, { siteId, readingStrategy });
      if (content) {
        return content;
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

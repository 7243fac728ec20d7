import { Directive, type OnDestroy, type Type } from '@angular/core';

import type { CoreSiteItemsSource } from '@/services/lists/site-items-source';
import { CoreSiteListManager } from '@/services/lists/site-list-manager';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { CorePageWithList } from './list';
import { CoreCoursePageLoad } from '../page-content/page-load';

/**
 * The base of pages that are a list of what people collect, such as badges or notes. It shows what is stored, then what
 * the site has, and reads again when people come back from an item. A subclass names the source of its items, and shows
 * them in `core-list`. Its route is made with `listRoutes`.
 */
@Directive()
export abstract class CoreListPage<
  Item extends object = object,
  Source extends CoreSiteItemsSource<Item> = CoreSiteItemsSource<Item>,
>
  extends CoreCoursePageLoad
  implements CorePageWithList, OnDestroy
{
  protected override readonly isLive = true;

  private shownList?: CoreSiteListManager<Item, Source>;
  private isViewLogged = false;

  /** The list's source, as `CoreItemsSourcesTracker` shares it with the screens of its items. */
  protected abstract getSource(): Source;
  /** Tells that the list is looked at, once in the page's life. */
  protected async logView(): Promise<void> {}

  get list(): CoreSiteListManager<Item, Source> {
    return (this.shownList ??= new CoreSiteListManager<Item, Source>(
      this.getSource(),
      this.constructor as Type<unknown>,
    ));
  }

  get source(): Source {
    return this.list.getSource();
  }

  ngOnDestroy(): void {
    this.shownList?.destroy();
  }

  async doRefresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await this.refresh(refresher);
  }

  ionViewDidEnter(): void {
    void this.list.start();
  }

  protected async fetchContent(
    _refresh: boolean,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<void> {
    await this.list.read(readingStrategy);
  }

  protected async invalidateContent(): Promise<void> {
    await this.source.invalidateCache();
  }

  protected override async afterLoad(): Promise<void> {
    await this.list.start();
    if (!this.isViewLogged) {
      this.isViewLogged = true;
      await this.logView();
    }
  }
}

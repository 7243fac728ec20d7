import { Directive, type OnDestroy, type Type } from '@angular/core';

import type { CoreSiteItemsSource } from '@/services/lists/site-items-source';
import { CoreSiteListManager } from '@/services/lists/site-list-manager';
import type { CorePageWithList } from '@/ui/list/list';
import { CoreCoursePageLoad } from './page-load';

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
  private shownList?: CoreSiteListManager<Item, Source>;
  private isFresh = false;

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

  /** People come back from an item. Others may have written meanwhile. */
  ionViewDidEnter(): void {
    if (this.isFresh) {
      void this.list.start();
      void this.loadAgain();
    }
  }

  protected async fetchContent(): Promise<void> {
    await this.list.read();
  }

  protected async invalidateContent(): Promise<void> {
    await this.source.invalidateCache();
  }

  protected override async afterLoad(): Promise<void> {
    await this.list.start();
    if (!this.isFresh) {
      this.isFresh = true;
      void this.logView();
      await this.loadAgain();
    }
  }
}

import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  signal,
  type Type,
} from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreTagAreaDelegate } from '@/services/delegates/tag-area-delegate';
import { tellReaders } from '@/services/dialogs/read-failure';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreDynamicComponent } from '@/ui/dynamic-component/dynamic-component';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreTag } from '../tag';
import type { CoreTagAreaResult } from '../tag.contract';

interface TaggedItems {
  items: unknown[];
  /** The key of what they are called. */
  nameKey: string;
  /** Shows them. */
  component?: Type<unknown>;
  /** How many pages were read. */
  pages: number;
  canLoadMore: boolean;
}

/** The items of one kind that carry a tag. Each area has a page of its own. */
@Component({
  selector: 'page-core-tag-index-area',
  templateUrl: './area-page.html',
  imports: [
    CoreDynamicComponent,
    CoreInfiniteLoadingComponent,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreRefreshComponent,
    IonContent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreTagIndexAreaPage {
  protected readonly tagName = CoreNavigator.getRouteParam('tagName') ?? '';

  readonly area = pageContent({
    read: (options, isRefresh) => this.readArea(options, isRefresh),
    expire: () => CoreTag.invalidateTagIndexPerArea(...this.key),
    failureText: 'core.tag.errorloadingindex',
  });
  /** Whether the next page couldn't be read. */
  protected readonly loadMoreError = signal(false);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** What the page before knows already. */
  private readonly firstPage = CoreNavigator.getRouteParam<CoreTagAreaResult>('firstPage');
  private readonly key = [
    CoreNavigator.getRouteNumberParam('tagId') ?? 0,
    this.tagName,
    CoreNavigator.getRouteNumberParam('collectionId') ?? 0,
    CoreNavigator.getRouteNumberParam('areaId') ?? 0,
    CoreNavigator.getRouteNumberParam('fromContextId') ?? 0,
    CoreNavigator.getRouteNumberParam('contextId') ?? 0,
    CoreNavigator.getRouteBooleanParam('recursive') ?? true,
  ] as const;

  async loadMore(done: () => void): Promise<void> {
    const shown = this.area.value()!;
    this.loadMoreError.set(false);
    try {
      const next = await this.readPage(shown.pages, { siteId: this.area.siteId });
      this.area.change((current) => (current === shown ? join(shown, next) : current));
    } catch (error) {
      this.loadMoreError.set(true);
      void tellReaders(this.element, error, 'core.tag.errorloadingindex');
    }
    done();
  }

  /** Whoever comes back finds as much as there was. */
  private async readArea(options: CorePageReadOptions, isRefresh: boolean): Promise<TaggedItems> {
    const wanted = isRefresh ? 1 : (this.area.value()?.pages ?? 1);
    let found = await this.readPage(0, options);
    while (found.canLoadMore && found.pages < wanted) {
      found = join(found, await this.readPage(found.pages, options));
    }

    return found;
  }

  private async readPage(page: number, options: CoreSitesCommonWSOptions): Promise<TaggedItems> {
    // When people come back, what was read since is newer.
    const isKnown =
      options.readingStrategy === CoreSitesReadingStrategy.CACHE_FIRST && !this.area.value();
    const area =
      (isKnown && this.firstPage) ||
      (await CoreTag.getTagIndexPerArea(...this.key, page, options))[0];
    const { component, itemtype, content, nextpageurl } = area ?? {};
    const items = area && (await CoreTagAreaDelegate.parseContent(component, itemtype, content));
    if (!items?.length) {
      throw new CoreError(Translate.instant('core.tag.errorareanotsupported'));
    }

    return {
      items,
      nameKey: CoreTagAreaDelegate.getDisplayNameKey(component, itemtype),
      component: await CoreTagAreaDelegate.getComponent(component, itemtype),
      pages: page + 1,
      canLoadMore: !!nextpageurl,
    };
  }
}

/** Something new may have moved an item to the next page since its own was read. */
function join(shown: TaggedItems, next: TaggedItems): TaggedItems {
  const known = new Set(shown.items.map((item) => JSON.stringify(item)));
  const others = next.items.filter((item) => !known.has(JSON.stringify(item)));

  return { ...next, items: [...shown.items, ...others] };
}

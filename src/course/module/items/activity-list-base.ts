import { Directive, inject, type OnDestroy } from '@angular/core';
import { ActivatedRoute } from '@angular/router';

import type { CoreActivityItemsSource } from '@/services/course/activity-items-source';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreSiteListManager } from '@/services/lists/site-list-manager';
import type { CoreRouteParams } from '@/services/navigation/page-params';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreCourseActivityComponentBase } from '../activity-base';

/** The source of an activity's items, of which there is one for each activity. */
export interface ActivityItemsSourceClass<Source> {
  new (courseId: number, cmId: number): Source;
  getSourceId(...args: unknown[]): string;
}

/**
 * The base of the main components of activities that are a list of items: forums, glossaries, databases. A subclass names
 * the source of its items, and shows them in `core-activity-list`.
 */
@Directive({ host: { style: 'display: contents' } })
export abstract class CoreActivityListBase<
  Item extends object = object,
  Source extends CoreActivityItemsSource<Item> = CoreActivityItemsSource<Item>,
>
  extends CoreCourseActivityComponentBase
  implements OnDestroy
{
  protected abstract readonly sourceClass: ActivityItemsSourceClass<Source>;

  private readonly page = inject(ActivatedRoute).component!;
  private shownList?: CoreSiteListManager<Item, Source>;

  get list(): CoreSiteListManager<Item, Source> {
    return (this.shownList ??= new CoreSiteListManager<Item, Source>(
      CoreItemsSourcesTracker.getOrCreateSource(this.sourceClass, [
        this.courseId(),
        this.componentId,
      ]),
      this.page,
      this.courseContentsPage ? `mod_${this.pluginName}/` : '',
    ));
  }

  get source(): Source {
    return this.list.getSource();
  }

  get title(): string {
    return this.source.activity?.name ?? this.module().name;
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.shownList?.destroy();
  }

  override ionViewDidEnter(): void {
    void this.list.start();
  }

  /** Opens one of the activity's `items` that isn't in the list, such as the form for a new one. */
  protected async openItem(path: string, params: CoreRouteParams = {}): Promise<void> {
    await this.list.open(path, { courseId: this.courseId(), cmId: this.componentId, ...params });
  }

  protected async fetchContent(
    _refresh: boolean,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<void> {
    await this.list.read(readingStrategy);
    this.dataRetrieved.emit(this.source.activity!);
  }

  protected override async afterLoad(): Promise<void> {
    await this.list.start();
    await super.afterLoad();
  }
}

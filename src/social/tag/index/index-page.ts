import { ChangeDetectionStrategy, Component, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreScreen } from '@/platform/screen';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreTagAreaDelegate } from '@/services/delegates/tag-area-delegate';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreRouteParams } from '@/services/navigation/page-params';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { CoreTag } from '../tag';
import type { CoreTagAreaResult } from '../tag.contract';

const AREA_PAGE = '**/tag/index/index-area';

/** Items of one kind that carry the tag. */
interface CoreTagIndexAreaEntry {
  id: number;
  nameKey: string;
  firstPage: CoreTagAreaResult;
  /** How many there are, with "+" when there are more. */
  badge: string;
}

/** What carries a tag, by kind. On tablets, the items show beside the list. */
@Component({
  selector: 'page-core-tag-index',
  templateUrl: './index-page.html',
  styles: 'core-notice { margin: var(--space-4) }',
  imports: [
    CoreEmptyBoxComponent,
    CoreNoticeComponent,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreRefreshComponent,
    CoreSplitViewComponent,
    IonBadge,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreTagIndexPage {
  readonly tagId = CoreNavigator.getRouteNumberParam('tagId') ?? 0;
  readonly tagName = CoreNavigator.getRouteParam('tagName') ?? '';
  readonly collectionId = CoreNavigator.getRouteNumberParam('collectionId') ?? 0;
  readonly areaId = CoreNavigator.getRouteNumberParam('areaId') ?? 0;
  readonly fromContextId = CoreNavigator.getRouteNumberParam('fromContextId') ?? 0;
  readonly contextId = CoreNavigator.getRouteNumberParam('contextId') ?? 0;
  readonly recursive = CoreNavigator.getRouteBooleanParam('recursive') ?? true;

  protected readonly index = pageContent({
    read: (options) => this.readIndex(options),
    expire: () => CoreTag.invalidateTagIndexPerArea(...this.key),
    seen: async () => {
      this.logView();
      await this.openDefaultArea();
    },
    failureText: 'core.tag.errorloadingindex',
  });
  /** The one beside the list. */
  protected readonly selectedAreaId = signal<number | undefined>(undefined);

  /** That of this page. The one of an area may have come already when somebody taps another. */
  private readonly path = CoreNavigator.getCurrentPath();
  private readonly splitView = viewChild.required(CoreSplitViewComponent);

  constructor() {
    CoreNavigator.pageChanges.pipe(takeUntilDestroyed()).subscribe(() => this.noteShownArea());
    CoreScreen.layoutObservable.pipe(takeUntilDestroyed()).subscribe(() => this.openDefaultArea());
  }

  async openArea(area: CoreTagIndexAreaEntry): Promise<void> {
    if (area.id === this.selectedAreaId()) {
      return;
    }
    await CoreNavigator.navigate(`${this.path}/index-area`, {
      params: this.paramsOf(area),
      reset: this.splitView().isWide,
    });
    this.noteShownArea();
  }

  private async readIndex(options: CorePageReadOptions) {
    const results = await CoreTag.getTagIndexPerArea(...this.key, 0, options);
    const areas = await Promise.all(results.map((result) => readArea(result)));

    return {
      areas: areas.filter((area) => !!area),
      hasUnsupportedAreas: areas.includes(undefined),
    };
  }

  /** Beside the list there is always an area. */
  private async openDefaultArea(): Promise<void> {
    const areas = this.index.value()?.areas ?? [];
    const area = areas.find(({ id }) => id === this.areaId) ?? areas[0];
    const { isWide, outletActivated } = this.splitView();
    if (area && isWide && !outletActivated) {
      const { path } = this;
      const params = this.paramsOf(area);
      await CoreNavigator.openInnerPage(`${path}/index-area`, { params, insteadOf: path });
    }
    this.noteShownArea();
  }

  private noteShownArea(): void {
    this.selectedAreaId.set(
      CoreNavigator.isCurrentPathInTablet(AREA_PAGE)
        ? CoreNavigator.getRouteNumberParam('areaId')
        : undefined,
    );
  }

  /** The page of the area shows at once what is known of it here. */
  private paramsOf({ id: areaId, firstPage }: CoreTagIndexAreaEntry): CoreRouteParams {
    const { tagId, tagName, collectionId, fromContextId, contextId, recursive } = this;

    return { tagId, tagName, collectionId, fromContextId, contextId, recursive, areaId, firstPage };
  }

  private get key() {
    const { tagId, tagName, collectionId, areaId, fromContextId, contextId, recursive } = this;

    return [tagId, tagName, collectionId, areaId, fromContextId, contextId, recursive] as const;
  }

  private logView(): void {
    const params = {
      tc: this.collectionId || undefined,
      tag: this.tagName || undefined,
      ta: this.areaId || undefined,
      from: this.fromContextId || undefined,
      ctx: this.contextId || undefined,
    };
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_tag_get_tagindex_per_area',
      name: this.tagName || Translate.instant('core.tag.tag'),
      data: { id: this.tagId || undefined, ...params, category: 'tag' },
      url: CoreUrl.addParamsToUrl('/tag/index.php', params),
    });
  }
}

/** Nothing for an area that the app doesn't know or can't read. */
async function readArea(firstPage: CoreTagAreaResult): Promise<CoreTagIndexAreaEntry | undefined> {
  const { ta, component, itemtype, content, nextpageurl } = firstPage;
  const items = await CoreUtils.ignoreErrors(
    CoreTagAreaDelegate.parseContent(component, itemtype, content),
  );

  return items?.length
    ? {
        id: ta,
        nameKey: CoreTagAreaDelegate.getDisplayNameKey(component, itemtype),
        firstPage,
        badge: `${items.length}${nextpageurl ? '+' : ''}`,
      }
    : undefined;
}

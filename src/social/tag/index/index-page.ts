import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  inject,
  OnInit,
  viewChild,
} from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreScreen } from '@/platform/screen';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreTagAreaDelegate } from '@/services/delegates/tag-area-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreRouteParams } from '@/services/navigation/page-params';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { CoreTag } from '../tag';
import type { CoreTagAreaResult } from '../tag.contract';

const AREA_PAGE = '**/tag/index/index-area';

/** Items of one kind that carry the tag. */
interface CoreTagIndexAreaEntry {
  id: number;
  componentName: string;
  itemType: string;
  nameKey: string;
  items: unknown[];
  canLoadMore: boolean;
  /** How many there are, with "+" when there are more. */
  badge: string;
}

/** What carries a tag, by kind. On tablets, the items show beside the list. */
@Component({
  selector: 'page-core-tag-index',
  templateUrl: './index-page.html',
  styles: 'core-notice { margin: var(--space-4) }',
  imports: [
    CoreBackButton,
    CoreEmptyBoxComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreNoticeComponent,
    CoreSplitViewComponent,
    IonBadge,
    IonButtons,
    IonContent,
    IonHeader,
    IonItem,
    IonLabel,
    IonList,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreTagIndexPage implements OnInit {
  readonly tagId = CoreNavigator.getRouteNumberParam('tagId') ?? 0;
  readonly tagName = CoreNavigator.getRouteParam('tagName') ?? '';
  readonly collectionId = CoreNavigator.getRouteNumberParam('collectionId') ?? 0;
  readonly areaId = CoreNavigator.getRouteNumberParam('areaId') ?? 0;
  readonly fromContextId = CoreNavigator.getRouteNumberParam('fromContextId') ?? 0;
  readonly contextId = CoreNavigator.getRouteNumberParam('contextId') ?? 0;
  readonly recursive = CoreNavigator.getRouteBooleanParam('recursive') ?? true;

  areas: CoreTagIndexAreaEntry[] = [];
  hasUnsupportedAreas = false;
  /** The one beside the list. */
  selectedAreaId?: number;
  loaded = false;
  hasFailed = false;

  private isViewLogged = false;
  private isOpening = false;
  private readonly splitView = viewChild.required(CoreSplitViewComponent);

  constructor() {
    const subscriptions = [
      CoreNavigator.pageChanges.subscribe(() => this.noteShownArea()),
      CoreScreen.layoutObservable.subscribe(() => this.openDefaultArea()),
    ];
    inject(DestroyRef).onDestroy(() => subscriptions.forEach((each) => each.unsubscribe()));
  }

  async ngOnInit(): Promise<void> {
    await this.fetchData();
    this.loaded = true;
    this.noteShownArea();
    await this.openDefaultArea();
  }

  async fetchData(): Promise<void> {
    try {
      const results = await CoreTag.getTagIndexPerArea(...this.key, 0);
      const areas = await Promise.all(results.map((result) => readArea(result)));
      this.areas = areas.filter((area) => !!area);
      this.hasUnsupportedAreas = areas.includes(undefined);
      this.hasFailed = false;
      this.logView();
    } catch (error) {
      this.hasFailed = !this.areas.length && !this.hasUnsupportedAreas;
      void CoreDomUtils.showErrorModalDefault(error, 'core.tag.errorloadingindex', true);
    }
  }

  async refreshData(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(CoreTag.invalidateTagIndexPerArea(...this.key));
    await this.fetchData();
    await refresher?.complete();
  }

  protected async tryAgain(): Promise<void> {
    this.loaded = false;
    await this.ngOnInit();
  }

  async openArea(area: CoreTagIndexAreaEntry): Promise<void> {
    if (area.id === this.selectedAreaId || this.isOpening) {
      return;
    }
    const { isWide } = this.splitView();
    const isAreaShown = CoreNavigator.isCurrentPathInTablet(AREA_PAGE);
    this.isOpening = true;
    try {
      await CoreNavigator.navigate(isAreaShown ? '../index-area' : 'index-area', {
        params: this.paramsOf(area),
        reset: isWide,
      });
    } finally {
      this.isOpening = false;
    }
    this.noteShownArea();
  }

  /** Beside the list there is always an area. */
  private async openDefaultArea(): Promise<void> {
    const area = this.areas.find(({ id }) => id === this.areaId) ?? this.areas[0];
    const { isWide, outletActivated } = this.splitView();
    if (area && this.loaded && isWide && !outletActivated) {
      const path = CoreNavigator.getCurrentPath();
      const params = this.paramsOf(area);
      await CoreNavigator.openInnerPage(`${path}/index-area`, { params, insteadOf: path });
      this.noteShownArea();
    }
  }

  private noteShownArea(): void {
    this.selectedAreaId = CoreNavigator.isCurrentPathInTablet(AREA_PAGE)
      ? CoreNavigator.getRouteNumberParam('areaId')
      : undefined;
  }

  private paramsOf(area: CoreTagIndexAreaEntry): CoreRouteParams {
    const { tagId, tagName, collectionId, fromContextId, contextId, recursive } = this;
    const { id: areaId, componentName, itemType, items, canLoadMore } = area;

    return {
      ...{ tagId, tagName, collectionId, fromContextId, contextId, recursive },
      ...{ areaId, componentName, itemType, canLoadMore },
      items: [...items],
      nextPage: 1,
    };
  }

  private get key() {
    const { tagId, tagName, collectionId, areaId, fromContextId, contextId, recursive } = this;

    return [tagId, tagName, collectionId, areaId, fromContextId, contextId, recursive] as const;
  }

  private logView(): void {
    if (this.isViewLogged) {
      return;
    }
    this.isViewLogged = true;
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
async function readArea({
  ta,
  component,
  itemtype,
  content,
  nextpageurl,
}: CoreTagAreaResult): Promise<CoreTagIndexAreaEntry | undefined> {
  const items = await CoreUtils.ignoreErrors(
    CoreTagAreaDelegate.parseContent(component, itemtype, content),
  );
  const canLoadMore = !!nextpageurl;

  return items?.length
    ? {
        id: ta,
        componentName: component,
        itemType: itemtype,
        nameKey: CoreTagAreaDelegate.getDisplayNameKey(component, itemtype),
        items,
        canLoadMore,
        badge: `${items.length}${canLoadMore ? '+' : ''}`,
      }
    : undefined;
}

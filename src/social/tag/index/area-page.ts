import { ChangeDetectionStrategy, Component, OnInit, type Type } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreTagAreaDelegate } from '@/services/delegates/tag-area-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError, CoreSilentError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreLatest } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreDynamicComponent } from '@/ui/dynamic-component/dynamic-component';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreTag } from '../tag';

/** The items of one kind that carry a tag. Each area has a page of its own. */
@Component({
  selector: 'page-core-tag-index-area',
  templateUrl: './area-page.html',
  imports: [
    CoreBackButton,
    CoreDynamicComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    IonButtons,
    IonContent,
    IonHeader,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreTagIndexAreaPage implements OnInit {
  readonly tagName = CoreNavigator.getRouteParam('tagName') ?? '';
  items = CoreNavigator.getRouteParam<unknown[]>('items') ?? [];
  nextPage = CoreNavigator.getRouteNumberParam('nextPage') ?? 0;
  canLoadMore = CoreNavigator.getRouteBooleanParam('canLoadMore') ?? false;
  loadMoreError = false;
  /** Why there is nothing to see. */
  errorMessage = '';
  areaComponent?: Type<unknown>;
  loaded = false;

  private componentName = CoreNavigator.getRouteParam('componentName');
  private itemType = CoreNavigator.getRouteParam('itemType');
  private readonly latest = new CoreLatest();
  private readonly key = [
    CoreNavigator.getRouteNumberParam('tagId') ?? 0,
    this.tagName,
    CoreNavigator.getRouteNumberParam('collectionId') ?? 0,
    CoreNavigator.getRouteNumberParam('areaId') ?? 0,
    CoreNavigator.getRouteNumberParam('fromContextId') ?? 0,
    CoreNavigator.getRouteNumberParam('contextId') ?? 0,
    CoreNavigator.getRouteBooleanParam('recursive') ?? true,
  ] as const;

  /** Nothing until it is known what the items are. */
  get areaNameKey(): string | undefined {
    const { componentName, itemType } = this;

    return componentName && itemType
      ? CoreTagAreaDelegate.getDisplayNameKey(componentName, itemType)
      : undefined;
  }

  async ngOnInit(): Promise<void> {
    const isGiven = this.componentName && this.itemType && this.items.length && this.nextPage;
    if (!isGiven) {
      await this.fetchData(0);
    }
    await this.loadComponent();
    this.loaded = true;
  }

  async loadMore(done: () => void): Promise<void> {
    await this.fetchData(this.nextPage);
    done();
  }

  async refreshData(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(CoreTag.invalidateTagIndexPerArea(...this.key));
    await this.fetchData(0);
    await this.loadComponent();
    await refresher?.complete();
  }

  protected async tryAgain(): Promise<void> {
    this.loaded = false;
    await this.refreshData();
    this.loaded = true;
  }

  private async fetchData(page: number): Promise<void> {
    this.loadMoreError = false;
    try {
      const { area, items } = await this.latest.run(() => this.readPage(page));
      const { component, itemtype, nextpageurl } = area;
      this.items = page ? [...this.items, ...items] : items;
      this.componentName = component;
      this.itemType = itemtype;
      this.canLoadMore = !!nextpageurl;
      this.nextPage = page + 1;
      this.errorMessage = '';
    } catch (error) {
      if (error instanceof CoreSilentError) {
        return;
      }
      const message = Translate.instant('core.tag.errorloadingindex');
      if (this.items.length) {
        this.loadMoreError = page > 0;
      } else {
        this.errorMessage = CoreDomUtils.getErrorMessage(error) ?? message;
      }
      void CoreDomUtils.showErrorModalDefault(error, message);
    }
  }

  private async readPage(page: number) {
    const [area] = await CoreTag.getTagIndexPerArea(...this.key, page);
    const items =
      area && (await CoreTagAreaDelegate.parseContent(area.component, area.itemtype, area.content));
    if (!items?.length) {
      throw new CoreError(Translate.instant('core.tag.errorareanotsupported'));
    }

    return { area, items };
  }

  private async loadComponent(): Promise<void> {
    if (this.componentName && this.itemType) {
      this.areaComponent = await CoreUtils.ignoreErrors(
        CoreTagAreaDelegate.getComponent(this.componentName, this.itemType),
      );
    }
  }
}

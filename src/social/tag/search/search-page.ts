import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreMainMenuUserButtonComponent } from '@/mainmenu/user-menu/user-button';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreContentLinksHelper } from '@/services/delegates/links/links-helper';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreSilentError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreLatest } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreComboboxComponent } from '@/ui/form-controls/combobox';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSearchBoxComponent } from '@/ui/search-box/search-box';
import { CoreTag } from '../tag';
import type {
  CoreTagCloudAnswer,
  CoreTagCloudEntry,
  CoreTagCollectionRecord,
} from '../tag.contract';

/** The tags of a site: the more something carries a tag, the larger it is. */
@Component({
  selector: 'page-core-tag-search',
  templateUrl: './search-page.html',
  styleUrl: './search-page.scss',
  imports: [
    CoreBackButton,
    CoreComboboxComponent,
    CoreEmptyBoxComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreMainMenuUserButtonComponent,
    CoreSearchBoxComponent,
    IonButtons,
    IonContent,
    IonHeader,
    IonRefresher,
    IonRefresherContent,
    IonSelectOption,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreTagSearchPage implements OnInit {
  /** 0 stands for all. */
  collectionId = CoreNavigator.getRouteNumberParam('collectionId') ?? 0;
  query = CoreNavigator.getRouteParam('query') ?? '';
  collections: CoreTagCollectionRecord[] = [];
  cloud?: CoreTagCloudAnswer;
  loaded = false;
  searching = false;
  /** Whether the tags that were asked for last can't be had. */
  hasFailed = false;

  private isViewLogged = false;
  private isSearchLogged = true;
  private readonly latest = new CoreLatest();

  async ngOnInit(): Promise<void> {
    CoreSites.loginNavigationFinished();
    await this.fetchData();
    this.loaded = true;
  }

  async fetchData(): Promise<void> {
    try {
      await Promise.all([this.fetchCollections(), this.fetchCloud()]);
      if (!this.query) {
        this.logView();
      }
    } catch (error) {
      this.showError(error);
    }
  }

  async searchTags(text: string, collectionId = this.collectionId): Promise<void> {
    this.searching = true;
    this.query = text;
    this.collectionId = collectionId;
    this.isSearchLogged = false;
    CoreKeyboard.close();
    try {
      await this.fetchCloud();
    } catch (error) {
      this.showError(error);
    }
    this.searching = false;
  }

  async refreshData(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.allPromisesIgnoringErrors([
      CoreTag.invalidateTagCollections(),
      CoreTag.invalidateTagCloud(this.collectionId, undefined, undefined, this.query),
    ]);
    await this.fetchData();
    await refresher?.complete();
  }

  protected openTag(tag: CoreTagCloudEntry): void {
    // As it is: the names of some tags hold what would mean something else once decoded.
    void CoreContentLinksHelper.handleLink(tag.viewurl);
  }

  private async fetchCollections(): Promise<void> {
    const collections = await CoreTag.getTagCollections();
    this.collections = collections.map((collection) => ({
      ...collection,
      name:
        collection.name ||
        (collection.isdefault ? Translate.instant('core.tag.defautltagcoll') : ''),
    }));
  }

  private async fetchCloud(): Promise<void> {
    const { collectionId, query } = this;
    try {
      this.cloud = await this.latest.run(() =>
        CoreTag.getTagCloud(collectionId, undefined, undefined, query),
      );
      this.hasFailed = false;
    } catch (error) {
      this.hasFailed ||= !(error instanceof CoreSilentError);
      throw error;
    }
    this.logSearch();
  }

  private showError(error: unknown): void {
    void CoreDomUtils.showErrorModalDefault(error, 'core.tag.errorloading', true);
  }

  private logView(): void {
    if (!this.isViewLogged) {
      this.isViewLogged = true;
      this.log('/tag/search.php');
    }
  }

  /** Once for each search, however often its tags are read. */
  private logSearch(): void {
    if (!this.isSearchLogged && this.query) {
      this.isSearchLogged = true;
      const params = {
        query: this.query,
        tc: this.collectionId,
        go: Translate.instant('core.search'),
      };
      this.log(CoreUrl.addParamsToUrl('/tag/search.php', params));
    }
  }

  private log(url: string): void {
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_tag_get_tag_cloud',
      name: Translate.instant('core.tag.searchtags'),
      data: { category: 'tag' },
      url,
    });
  }
}

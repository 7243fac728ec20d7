import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreMainMenuUserButtonComponent } from '@/mainmenu/user-menu/user-button';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreComboboxComponent } from '@/ui/form-controls/combobox';
import { visitLink } from '@/ui/link/visit-link';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CoreShownChoice } from '@/ui/page-content/shown-choice';
import { CoreSearchBoxComponent } from '@/ui/search-box/search-box';
import { CoreTag } from '../tag';
import type { CoreTagCloudEntry, CoreTagCollectionRecord } from '../tag.contract';

interface TagSearch {
  query: string;
  /** 0 stands for all. */
  collectionId: number;
}

/** The tags of a site: the more something carries a tag, the larger it is. */
@Component({
  selector: 'page-core-tag-search',
  templateUrl: './search-page.html',
  styleUrl: './search-page.scss',
  imports: [
    CoreBackButton,
    CoreComboboxComponent,
    CoreEmptyBoxComponent,
    CoreMainMenuUserButtonComponent,
    CorePageContentComponent,
    CoreRefreshComponent,
    CoreSearchBoxComponent,
    IonButtons,
    IonContent,
    IonHeader,
    IonSelectOption,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreTagSearchPage implements OnInit {
  protected readonly search: CoreShownChoice<TagSearch> = new CoreShownChoice(
    () => this.tags.value()?.search,
    () => this.fromLink,
  );
  protected readonly tags = pageContent({
    read: (options) => this.readTags(options),
    expire: () => {
      const { collectionId, query } = this.search.value();

      return CoreUtils.allPromisesIgnoringErrors([
        CoreTag.invalidateTagCollections(),
        CoreTag.invalidateTagCloud(collectionId, undefined, undefined, query),
      ]);
    },
    seen: async ({ search }) => !search.query && this.log('/tag/search.php'),
    failureText: 'core.tag.errorloading',
  });
  private readonly fromLink: TagSearch = {
    query: CoreNavigator.getRouteParam('query') ?? '',
    collectionId: CoreNavigator.getRouteNumberParam('collectionId') ?? 0,
  };

  ngOnInit(): void {
    CoreSites.loginNavigationFinished();
  }

  async searchTags(query: string, collectionId = this.search.value().collectionId): Promise<void> {
    CoreKeyboard.close();
    await this.search.choose({ query, collectionId }, async () => {
      if ((await this.tags.load()) && query) {
        const params = { query, tc: collectionId, go: Translate.instant('core.search') };
        this.log(CoreUrl.addParamsToUrl('/tag/search.php', params));
      }
    });
  }

  protected openTag(tag: CoreTagCloudEntry): void {
    // As it is: the names of some tags hold what would mean something else once decoded.
    void visitLink(tag.viewurl);
  }

  private async readTags(options: CorePageReadOptions) {
    const search = this.search.value();
    const { collectionId, query } = search;
    const [collections, cloud] = await Promise.all([
      CoreTag.getTagCollections(options),
      CoreTag.getTagCloud(collectionId, undefined, undefined, query, options),
    ]);

    return { search, cloud, collections: collections.map(nameCollection) };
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

const nameCollection = (collection: CoreTagCollectionRecord): CoreTagCollectionRecord => ({
  ...collection,
  name:
    collection.name || (collection.isdefault ? Translate.instant('core.tag.defautltagcoll') : ''),
});

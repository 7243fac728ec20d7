/*
 * Shows the activities opened last as a row of cards that scrolls sideways. The first load shows
 * what is stored and then replaces it with a second answer; later loads make only the second
 * request. The loaded flag separates the two cases and also uncovers the content in the template.
 * When the page is shown again, the list is read anew, as the person may have opened something
 * else.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreBlockComponentBase } from '@/services/delegates/blocks/block-component-base';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { type BlockSiteItem, CoreBlockSiteItemComponent } from '@/ui/blocks/site-item';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreHorizontalScrollControlsComponent } from '@/ui/horizontal-scroll/horizontal-scroll-controls';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { AddonBlockRecentlyAccessedItems, type AddonBlockRecentlyAccessedItemsItem } from './items';

/** The activities that the person has opened last, to go on with. */
@Component({
  selector: 'addon-block-recentlyaccesseditems',
  template: `
    <div class="core-block-header">
      <h2>{{ 'addon.block_recentlyaccesseditems.pluginname' | translate }}</h2>
      @if (items.length) {
        <core-horizontal-scroll-controls [aria-controls]="scrollElementId" />
      }
    </div>
    <core-loading [hideUntil]="loaded" [fullscreen]="false">
      <ul [id]="scrollElementId" [hidden]="!items.length">
        @for (item of items; track item.cmid) {
          <li>
            <core-block-site-item [item]="cardOf(item)" [headingLevel]="3">
              <core-format-text [text]="item.coursename" />
            </core-block-site-item>
          </li>
        }
      </ul>
      @if (failure.reason(); as reason) {
        <core-load-error [message]="reason" (tryAgain)="load()" />
      } @else if (!items.length) {
        <core-empty-box
          image="assets/img/icons/activities.svg"
          [message]="'addon.block_recentlyaccesseditems.noitems' | translate"
        />
      }
    </core-loading>
  `,
  styleUrl: './items-block.scss',
  imports: [
    CoreBlockSiteItemComponent,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreHorizontalScrollControlsComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonBlockRecentlyAccessedItemsComponent extends CoreBlockComponentBase {
  /**
   * The template tracks the items by cmid, so cards that are in both the stored and the newer
   * answer keep their elements when the list is replaced.
   */
  items: AddonBlockRecentlyAccessedItemsItem[] = [];
  /** The block may stand on a page twice. */
  readonly scrollElementId = `addon-block-recentlyaccesseditems-scroll-${CoreUtils.getUniqueId(
    'AddonBlockRecentlyAccessedItemsComponent-Scroll',
  )}`;

  protected override fetchContentDefaultError = Translate.instant(
    'addon.block_recentlyaccesseditems.errorloadingitems',
  );

  /**
   * Fixed when the block is created, so reading and invalidating concern the same site even if the
   * current one changes.
   */
  private readonly siteId = CoreSites.getCurrentSiteId();

  constructor() {
    super('AddonBlockRecentlyAccessedItemsComponent');
  }

  override async invalidateContent(): Promise<void> {
    await AddonBlockRecentlyAccessedItems.invalidateRecentItems(this.siteId);
  }

  /** They have opened something meanwhile. */
  override async pageDidReturn(): Promise<void> {
    await this.readAgain();
  }

  protected override get tellsFailure(): boolean {
    // A failed request leaves the earlier items in place, because they are replaced only after an
    // answer has come. The failure therefore matters here only while the list is empty.
    return !this.items.length;
  }

  protected override async fetchContent(): Promise<void> {
    const { siteId } = this;
    // Skipped on later loads, which already have something to show.
    if (!this.loaded) {
      // What is stored comes at once; then the site is asked.
      const readingStrategy = CoreSitesReadingStrategy.CACHE_FIRST;
      this.items = await AddonBlockRecentlyAccessedItems.getRecentItems({
        siteId,
        readingStrategy,
      });
      // Set before the second request, so that the stored items are visible while it runs. Without
      // this line they would stay behind the loading sign until the newer answer came.
      this.loaded = true;
    }
    // If this fails, the error goes to the caller, while items from the first step remain.
    this.items = await AddonBlockRecentlyAccessedItems.getRecentItems({ siteId });
  }

  protected cardOf(item: AddonBlockRecentlyAccessedItemsItem): BlockSiteItem {
    // Keeps the item's own fields and adds the names that the card expects. The course module ID
    // serves both as the instance of the context and as the instance of the item.
    return {
      ...item,
      url: item.viewurl,
      contextInstanceId: item.cmid,
      courseId: item.courseid,
      instance: item.cmid,
    };
  }
}

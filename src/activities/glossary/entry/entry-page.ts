import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreBesideActivityList } from '@/course/module/items/beside-items';
import { CoreWrittenItemPage } from '@/course/module/items/written-item-page';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import type { CoreRouteParams } from '@/services/navigation/page-params';
import type { CorePageWithPlaces } from '@/services/navigation/places';
import { type CoreItemWithReactions, CoreReactionsComponent } from '@/social/reactions/reactions';
import { CoreFilesComponent } from '@/ui/files/files';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreItemComponent } from '@/ui/list/item';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { AddonModGlossary } from '../glossary-service';
import { AddonModGlossaryEntriesSource } from '../index/entries-source';
import type { AddonModGlossaryShownEntry } from '../shown-entry';

/** An entry: what it means, its files, and what others think of it. */
@Component({
  selector: 'page-addon-mod-glossary-entry',
  templateUrl: './entry-page.html',
  imports: [
    CoreFilesComponent,
    CoreFormatTextComponent,
    CoreItemComponent,
    CoreNoticeComponent,
    CoreReactionsComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModGlossaryEntryPage
  extends CoreWrittenItemPage<AddonModGlossaryEntriesSource>
  implements CorePageWithPlaces
{
  readonly beside = new CoreBesideActivityList(AddonModGlossaryEntriesSource);

  protected readonly entry = computed(() => this.content()?.item);
  /** Nothing for an entry that the site doesn't have yet. */
  protected readonly reactions = computed<CoreItemWithReactions | undefined>(() => {
    const { item, activity } = this.content() ?? {};

    return item?.id
      ? {
          id: item.id,
          userId: item.userid,
          instanceId: this.cmId,
          courseId: this.courseId,
          component: this.provider.component,
          tags: item.tags,
          rating: activity,
          commentArea: activity!.allowcomments ? 'glossary_entry' : undefined,
        }
      : undefined;
  });

  /** Beside the list, entries to which this one leads open in its place. */
  showPlace(path: string, { cmId }: CoreRouteParams): boolean {
    const [, entry] = path.match(/^mod_glossary\/(entry\/\d+)$/) ?? [];
    const isHere = !!entry && cmId === this.cmId && this.beside.isBeside;
    if (isHere) {
      void this.openItem(entry);
    }

    return isHere;
  }

  protected override async logView({
    item: { id, concept: name },
  }: {
    item: AddonModGlossaryShownEntry;
  }): Promise<void> {
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_glossary_view_entry',
      name,
      data: { id, category: 'glossary' },
      url: `/mod/glossary/showentry.php?eid=${id}`,
    });
    await AddonModGlossary.logEntryView(id, this.courseId, this.siteId);
  }
}

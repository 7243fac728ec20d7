import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreActivityItemPage } from '@/course/module/items/activity-item-page';
import { CoreBesideActivityList } from '@/course/module/items/beside-items';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { type CoreItemWithReactions, CoreReactionsComponent } from '@/social/reactions/reactions';
import { CoreFilesComponent } from '@/ui/files/files';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreItemComponent } from '@/ui/list/item';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { AddonModGlossary } from '../glossary-service';
import { ENTRY, entryPath } from '../glossary-sync';
import type { AddonModGlossaryRecord } from '../glossary.contract';
import { AddonModGlossaryEntriesSource } from '../index/entries-source';
import { type AddonModGlossaryShownEntry, getShownEntries } from '../shown-entry';

/** An entry: what it means, its files, and what others think of it. */
@Component({
  selector: 'page-addon-mod-glossary-entry',
  templateUrl: './entry-page.html',
  styleUrl: './entry-page.scss',
  imports: [
    CoreFilesComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreItemComponent,
    CoreNoticeComponent,
    CoreNotSentComponent,
    CoreReactionsComponent,
    CoreUserAvatarComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModGlossaryEntryPage extends CoreActivityItemPage {
  entry?: AddonModGlossaryShownEntry;

  readonly beside = new CoreBesideActivityList(AddonModGlossaryEntriesSource);

  protected readonly provider = AddonModGlossary;
  protected author = {};
  /** Nothing for an entry that the site doesn't have yet. */
  protected reactions?: CoreItemWithReactions;

  private slug = CoreNavigator.getRouteParam<string>('entrySlug')!;
  private isViewLogged = false;

  protected async edit(): Promise<void> {
    await this.openItem(`entry/${this.slug}/edit`);
  }

  protected async fetchContent(): Promise<void> {
    // It may have been sent since the page was opened.
    this.slug = await this.findSent(ENTRY, this.slug, entryPath);
    // What is stored may be older than the entry.
    const isShown = (await this.show()) || (await this.show(CoreSitesReadingStrategy.SERVER_FIRST));
    if (!isShown) {
      throw new CoreError(Translate.instant('addon.mod_glossary.entrygone'));
    }
  }

  private async show(readingStrategy?: CoreSitesReadingStrategy): Promise<boolean> {
    const { siteId, cmId, slug } = this;
    const glossary = await AddonModGlossary.getGlossary(cmId, { siteId, readingStrategy });
    const { added, others } = await getShownEntries(glossary, siteId);
    const entry = [...added, ...others].find((other) => other.slug === slug);
    if (entry) {
      this.entry = entry;
      const { userid: id, userfullname: fullname, userpictureurl: profileimageurl } = entry;
      this.author = { id, fullname, profileimageurl };
      this.reactions = entry.id ? this.getReactions(glossary, entry) : undefined;
    }

    return !!entry;
  }

  private getReactions(
    glossary: AddonModGlossaryRecord,
    { id, userid, tags }: AddonModGlossaryShownEntry,
  ): CoreItemWithReactions {
    return {
      id,
      userId: userid,
      instanceId: this.cmId,
      courseId: this.courseId,
      component: this.provider.component,
      tags,
      rating: glossary,
      commentArea: glossary.allowcomments ? 'glossary_entry' : undefined,
    };
  }

  protected override async afterLoad(): Promise<void> {
    const { id, concept: name } = this.entry!;
    if (!id || this.isViewLogged) {
      return;
    }
    this.isViewLogged = true;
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

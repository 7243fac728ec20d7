import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreActivityItemPage } from '@/course/module/items/activity-item-page';
import { CoreBesideActivityList } from '@/course/module/items/beside-items';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreUtils } from '@/services/util/utils';
import { type CoreItemWithReactions, CoreReactionsComponent } from '@/social/reactions/reactions';
import { CoreFilesComponent } from '@/ui/files/files';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreItemComponent } from '@/ui/list/item';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { AddonModGlossary } from '../glossary-service';
import { AddonModGlossarySync, NEW_ENTRY } from '../glossary-sync';
import type { AddonModGlossaryRecord } from '../glossary.contract';
import { AddonModGlossaryEntriesSource } from '../index/entries-source';
import { type AddonModGlossaryShownEntry, getUnsentEntries, slugOf } from '../shown-entry';

/** An entry: what it means, its files, and what others think of it. */
@Component({
  selector: 'page-addon-mod-glossary-entry',
  templateUrl: './entry-page.html',
  styleUrl: './entry-page.scss',
  imports: [
    CoreFilesComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreNoticeComponent,
    CoreItemComponent,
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
  glossary?: AddonModGlossaryRecord;
  entry?: AddonModGlossaryShownEntry;

  readonly beside = new CoreBesideActivityList(AddonModGlossaryEntriesSource);

  protected readonly provider = AddonModGlossary;
  protected author = {};
  /** Nothing for an entry that the site doesn't have yet. */
  protected reactions?: CoreItemWithReactions;

  private readonly slug = CoreNavigator.getRouteParam<string>('entrySlug');
  private isViewLogged = false;

  protected async edit(): Promise<void> {
    await this.openPage(`entry/${this.slug}/edit`);
  }

  protected async discard(): Promise<void> {
    const { glossary, entry, siteId } = this;
    const isSure = CoreDomUtils.showDeleteConfirm('core.course.confirmdiscardwork');
    if (await CoreUtils.promiseWorks(isSure)) {
      const unsent = { work: NEW_ENTRY, entry: entry!.unsent! };
      await AddonModGlossarySync.discard(glossary!.id, unsent, siteId);
      await this.beside.leave();
    }
  }

  protected async fetchContent(): Promise<void> {
    const { siteId, slug } = this;
    const glossary = await AddonModGlossary.getGlossary(this.cmId, { siteId });
    const unsent = await getUnsentEntries(glossary.id, siteId);
    const all: AddonModGlossaryShownEntry[] = [...unsent, ...glossary.entries];
    const entry = all.find((other) => slugOf(other) === slug);
    if (!entry) {
      throw new CoreError(Translate.instant('addon.mod_glossary.entrygone'));
    }
    this.glossary = glossary;
    this.entry = entry;
    const { userid: id, userfullname: fullname, userpictureurl: profileimageurl } = entry;
    this.author = { id, fullname, profileimageurl };
    this.reactions = entry.unsent ? undefined : this.getReactions(glossary, entry);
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
    const { entry, siteId, courseId } = this;
    if (!entry || entry.unsent || this.isViewLogged) {
      return;
    }
    this.isViewLogged = true;
    const { id, concept: name } = entry;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_glossary_view_entry',
      name,
      data: { id, category: 'glossary' },
      url: `/mod/glossary/showentry.php?eid=${id}`,
    });
    await AddonModGlossary.logEntryView(id, courseId, siteId);
  }
}

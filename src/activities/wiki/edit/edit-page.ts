import { ChangeDetectionStrategy, Component, DestroyRef, inject, signal } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreActivityItemPage } from '@/course/module/items/activity-item-page';
import { CoreNetwork } from '@/platform/network';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { CoreFileHelper } from '@/services/files/file-helper';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { SiteFile } from '@/services/sites/protocol.contract';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreText } from '@/services/text/text';
import { CoreUrl } from '@/services/text/url';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreItemComponent } from '@/ui/list/item';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { CoreBesideList } from '@/ui/split-view/beside-list';
import { getShownSubwikis, newPagePath } from '../shown-page';
import { ADDON_MOD_WIKI_RENEW_LOCK_TIME, AddonModWiki } from '../wiki-service';
import { AddonModWikiSync, changeId, PAGE } from '../wiki-sync';
import { changedPart, isSameOwner, isSameTitle } from '../written-page';
import type { AddonModWikiSubwiki } from '../wiki.contract';

/** Where somebody writes a new page, or changes one or a section of it. */
@Component({
  selector: 'page-addon-mod-wiki-edit',
  templateUrl: './edit-page.html',
  styleUrl: './edit-page.scss',
  imports: [
    CoreFormatTextComponent,
    CoreItemComponent,
    CoreItemFormComponent,
    CoreNoticeComponent,
    CoreRichTextEditorComponent,
    IonButton,
    IonInput,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModWikiEditPage extends CoreActivityItemPage implements CorePageWithInput {
  readonly beside = new CoreBesideList();

  protected readonly provider = AddonModWiki;
  /** Nothing for a new page. */
  protected readonly pageId = CoreNavigator.getRouteNumberParam('pageId');
  /** To whom a new page will belong. */
  private readonly groupId = CoreNavigator.getRouteNumberParam('groupId') ?? 0;
  private readonly userId = CoreNavigator.getRouteNumberParam('userId') ?? 0;
  /** The heading of the only section to change. */
  private readonly section = CoreNavigator.getRouteParam<string>('section');
  /** There for a new page that waits already. */
  private readonly unsentId = CoreNavigator.getRouteParam<string>('unsentId');
  /** There for a new page to which another one leads. */
  private readonly givenTitle = CoreText.cleanTags(
    CoreNavigator.getRouteParam<string>('pageTitle'),
    { singleLine: true },
  );
  /** A given title is that of the link, until the site doesn't take it. */
  protected canEditTitle = !this.pageId && !this.givenTitle;
  /** Who else is writing there now. */
  protected readonly lockedBy = signal<string | undefined>(undefined);
  protected subwiki?: AddonModWikiSubwiki;

  protected readonly form = new FormGroup({
    title: new FormControl(this.givenTitle, { nonNullable: true }),
    content: new FormControl<string | null>(null),
  });
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: PAGE,
    sync: AddonModWikiSync,
    isSingle: !!this.givenTitle,
    describe: () => ({ groupid: this.groupId, userid: this.userId }),
    fill: ({ title, content }) => ({ title, content }),
    read: (id) => this.readPage(id),
    save: (id, { title, content }, base) => {
      const { wikiid, groupid, userid } = this.subwiki!;
      const text = CoreText.formatHtmlLines(content ?? '');

      return AddonModWikiSync.save(PAGE, {
        id,
        instance: wikiid,
        data: {
          ...base,
          wikiid,
          groupid,
          userid,
          title: title.trim(),
          content: CoreFileHelper.restorePluginfileUrls(text, this.files),
        },
        // Others may change the page meanwhile.
        canStore: !changedPart(id),
      });
    },
  });

  /** Those that the text can show. */
  private files: SiteFile[] = [];

  constructor() {
    super();
    // Saving leads there, also without a connection.
    void import('../index/index-page');
    if (this.pageId) {
      const renewal = setInterval(() => void this.editor.look(), ADDON_MOD_WIKI_RENEW_LOCK_TIME);
      inject(DestroyRef).onDestroy(() => clearInterval(renewal));
    }
  }

  canLeave(): Promise<boolean> {
    return this.editor.canLeave();
  }

  /** Pages that the site has are only changed with a connection. */
  protected get canSave(): boolean {
    const isReachable = !this.pageId || CoreNetwork.online();

    return (
      !!this.subwiki &&
      !this.editor.isReadOnly() &&
      !!this.form.getRawValue().title.trim() &&
      isReachable
    );
  }

  protected get name(): string {
    const { title } = this.form.getRawValue();
    if (this.pageId && !title) {
      return '';
    }

    return this.canEditTitle || !title
      ? Translate.instant('addon.mod_wiki.newpagehdr')
      : Translate.instant('addon.mod_wiki.editingpage', { $a: title });
  }

  protected async save(): Promise<void> {
    const title = this.form.getRawValue().title.trim();
    if (!this.pageId && (await this.isTaken(title))) {
      this.canEditTitle = true;
      const message = Translate.instant('addon.mod_wiki.pageexists', { $a: title });
      void CoreDomUtils.showErrorModal(message);
      return;
    }
    const result = await this.editor.save();
    if (!result) {
      this.canEditTitle = !this.pageId;
    } else if (this.pageId || this.unsentId) {
      await this.beside.leave();
    } else {
      const place =
        result.state === 'sent' ? { pageId: result.answer.pageid } : { unsentId: this.editor.id() };
      await this.openItem(newPagePath(place), { replace: true, params: place });
    }
  }

  protected async discard(): Promise<void> {
    if (await this.editor.discard()) {
      await this.beside.leave();
    }
  }

  protected async fetchContent(): Promise<void> {
    const { pageId } = this;
    const subwiki = await this.findSubwiki();
    if (this.subwiki) {
      return;
    }
    if (!subwiki) {
      throw new CoreError(
        Translate.instant(`addon.mod_wiki.${pageId ? 'pagegone' : 'cannoteditpage'}`),
      );
    }
    const known = subwiki.pages.find((page) => page.id === pageId);
    if (known) {
      // Its name is there while the text is on its way.
      this.form.controls.title.setValue(known.title);
    }
    const id = pageId ? changeId(pageId, this.section) : this.unsentId;
    const about = `${subwiki.wikiid} ${subwiki.groupid} ${subwiki.userid} ${this.givenTitle}`;
    await this.editor.open(subwiki.wikiid, id, about);
    this.editor.allow(subwiki.canedit, 'addon.mod_wiki.cannoteditpage');
    this.subwiki = subwiki;
    this.logView(subwiki);
  }

  /** Whose page it is. Never those of somebody else: what is written here would land there. */
  private async findSubwiki(
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<AddonModWikiSubwiki | undefined> {
    const { siteId, cmId, pageId } = this;
    const wiki = await AddonModWiki.getWiki(cmId, { siteId, readingStrategy });
    // The site may not have told of the page yet.
    const subwikis = await getShownSubwikis(wiki, siteId);
    const owner = { groupid: this.groupId, userid: this.userId };
    const subwiki = subwikis.find((other) =>
      pageId ? other.pages.some(({ id }) => id === pageId) : isSameOwner(other, owner),
    );

    // What is stored may be older than the page or the group.
    return subwiki || readingStrategy
      ? subwiki
      : this.findSubwiki(CoreSitesReadingStrategy.SERVER_FIRST);
  }

  /** Whether another page has the title of this new one, as far as the device knows. */
  private async isTaken(title: string): Promise<boolean> {
    const { editor } = this;
    const subwiki = this.subwiki!;
    // The site tells it of its own pages. One that waits may even be among them.
    const siteTells = CoreNetwork.isOnline() || editor.isStored();
    const wiki = { id: subwiki.wikiid, subwikis: [subwiki] };
    const [{ pages }] = await getShownSubwikis(wiki, this.siteId);

    return pages.some(
      ({ title: other, unsent }) =>
        isSameTitle(other, title) && (unsent ? unsent.id !== editor.id() : !siteTells),
    );
  }

  private logView({ wikiid, id, groupid, userid }: AddonModWikiSubwiki): void {
    const { pageId, section, givenTitle } = this;
    const place = id ? { swid: id } : { wid: wikiid, group: groupid, uid: userid };
    const [page, params] = pageId
      ? ['edit', { pageid: pageId, section }]
      : ['create', { ...place, title: givenTitle, action: 'new' }];
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: pageId ? 'mod_wiki_edit_page' : 'mod_wiki_new_page',
      name: this.form.getRawValue().title || Translate.instant('addon.mod_wiki.newpagehdr'),
      data: { id: wikiid, subwiki: id, category: 'wiki' },
      url: CoreUrl.addParamsToUrl(`/mod/wiki/${page}.php`, params),
    });
  }

  /** The page or the section as the site has it now, to be changed. */
  private async readPage(changeOrNewId: string) {
    const part = changedPart(changeOrNewId);
    if (!part) {
      return undefined;
    }
    const { pageid, section } = part;
    const page = await AddonModWiki.getPageForEditing(this.cmId, pageid, section, this.siteId);
    const { title, content = '', files, timemodified, lockedby } = page;
    this.files = files;
    this.lockedBy.set(lockedby);

    return {
      title,
      content: CoreFileHelper.replacePluginfileUrls(content, files),
      timemodified,
    };
  }
}

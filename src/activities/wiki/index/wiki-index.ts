import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  ViewEncapsulation,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseActivityComponentBase } from '@/course/module/activity-base';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreModals } from '@/services/dialogs/modals';
import { CorePopovers } from '@/services/dialogs/popovers';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreTagListComponent } from '@/social/tag/components/tag-list';
import { CoreTag } from '@/social/tag/tag';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFabComponent } from '@/ui/fab/fab';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNavBarButtonsComponent } from '@/ui/navbar-buttons/navbar-buttons';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import {
  type AddonModWikiListedPage,
  type AddonModWikiPlace,
  type AddonModWikiShown,
  listPages,
  newPagePath,
  readShown,
} from '../shown-page';
import { ADDON_MOD_WIKI_PAGE_NAME, AddonModWiki } from '../wiki-service';
import { AddonModWikiSync } from '../wiki-sync';
import type { AddonModWikiSubwiki } from '../wiki.contract';

/** A page of a wiki: the first one, or another on a screen of its own. */
@Component({
  selector: 'addon-mod-wiki-index',
  templateUrl: './wiki-index.html',
  styleUrl: './wiki-index.scss',
  // The links in a page have classes of the site.
  encapsulation: ViewEncapsulation.None,
  imports: [
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreCourseActivityComponent,
    CoreEmptyBoxComponent,
    CoreFabComponent,
    CoreFormatTextComponent,
    CoreNavBarButtonsComponent,
    CoreNotSentComponent,
    CoreTagListComponent,
    IonButton,
    IonFabButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModWikiIndexComponent extends CoreCourseActivityComponentBase {
  /** "map" opens the map at once. */
  readonly action = input<string>();
  /** A page, or whose pages are wanted; the first of all when absent. See `AddonModWikiPlace`. */
  readonly pageId = input<number>();
  readonly unsentId = input<string>();
  readonly groupId = input<number>();
  readonly userId = input<number>();

  readonly syncService = AddonModWikiSync;

  protected readonly hasTags = CoreTag.areTagsAvailableInSite();
  protected shown?: AddonModWikiShown;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private hasShownMap = false;

  /** What there is to know of the wiki stands only where it begins. */
  override get isPart(): boolean {
    return !!(this.pageId() || this.unsentId());
  }

  /** Pages that the site has are only changed with a connection. What was begun can be read without one. */
  protected get canEditPage(): boolean {
    const { page, subwiki, begun } = this.shown!;

    return !!page && subwiki.canedit && (this.isOnline || !!page.unsent || begun !== undefined);
  }

  /** There is nothing to return to where somebody has given up the page in its editor. */
  protected override async comeBack(): Promise<void> {
    const wasThere = !!this.shown?.page?.unsent;
    await super.comeBack();
    if (wasThere && this.shown?.isGivenUp) {
      await CoreNavigator.leavePage(this.element);
    }
  }

  protected async goToEditPage(): Promise<void> {
    const { page, begun } = this.shown!;
    const { id: pageId, unsent } = page!;
    const section = this.isOnline ? undefined : begun;
    await this.open('edit', {
      ...this.owner,
      ...(unsent ? { unsentId: unsent.id } : { pageId, section }),
    });
  }

  protected async goToNewPage(): Promise<void> {
    await this.open('edit', this.owner);
  }

  protected async showSubwikiPicker(event: Event): Promise<void> {
    const { AddonModWikiSubwikiPickerComponent: component } = await import('./subwiki-picker');
    const { wiki, subwiki } = this.shown!;
    const chosen = await CorePopovers.open<AddonModWikiSubwiki>({
      component,
      componentProps: { subwikis: wiki.subwikis, current: subwiki },
      event,
    });
    if (chosen) {
      await this.openPage({ groupId: chosen.groupid, userId: chosen.userid });
    }
  }

  protected async openMap(): Promise<void> {
    const { AddonModWikiMapComponent: component } = await import('./map');
    const { subwiki, page } = this.shown!;
    const chosen = await CoreModals.openSideModal<AddonModWikiListedPage>({
      component,
      componentProps: { pages: listPages(subwiki), current: page },
    });
    if (chosen) {
      const { id: pageId, unsent } = chosen;
      await this.openPage(unsent ? { unsentId: unsent.id } : { pageId });
    }
  }

  protected async fetchContent(
    _refresh?: boolean,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<void> {
    const { siteId } = this;
    const place = {
      pageId: this.pageId(),
      unsentId: this.unsentId(),
      groupId: this.groupId(),
      userId: this.userId(),
    };
    this.shown = await readShown(this.componentId, place, { siteId, readingStrategy });
    this.dataRetrieved.emit(this.shown.wiki);
  }

  protected override async afterLoad(): Promise<void> {
    if (this.action() === 'map' && !this.hasShownMap) {
      this.hasShownMap = true;
      void CoreNavigator.untilInSight(this.element).then(() => this.openMap());
    }
    await super.afterLoad();
  }

  protected override async logActivity(): Promise<void> {
    if (!this.isPart) {
      await super.logActivity();
      return;
    }
    const { id, title: name } = this.shown!.page!;
    if (id) {
      void CoreAnalytics.logEvent({
        type: CoreAnalyticsEventType.VIEW_ITEM,
        ws: 'mod_wiki_view_page',
        name,
        data: { id, category: 'wiki' },
        url: `/mod/wiki/view.php?pageid=${id}`,
      });
      await AddonModWiki.logPageView(id, this.courseId(), this.siteId);
    }
  }

  private get owner(): AddonModWikiPlace {
    const { groupid: groupId, userid: userId } = this.shown!.subwiki;

    return { groupId, userId };
  }

  private openPage(place: AddonModWikiPlace): Promise<void> {
    return this.open(newPagePath(place), place);
  }

  private async open(path: string, place: AddonModWikiPlace & { section?: string }): Promise<void> {
    const wikiPath = `${ADDON_MOD_WIKI_PAGE_NAME}/${this.courseId()}/${this.componentId}`;
    await CoreNavigator.navigateToSitePath(`${wikiPath}/${path}`, { params: { ...place } });
  }
}

import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  OnDestroy,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCoursePageLoad } from '@/ui/page-content/page-load';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreCourse } from '@/services/course/course';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreSlidesItemsManager } from '@/services/lists/slides-items-manager';
import { focusForReading, untilModalsAreGone } from '@/services/navigation/focus-place';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreRouteParams } from '@/services/navigation/page-params';
import type { CorePageWithPlaces } from '@/services/navigation/places';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { CoreTagListComponent } from '@/social/tag/components/tag-list';
import { CoreTag } from '@/social/tag/tag';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreCollapsibleFooterDirective } from '@/ui/collapsible/collapsible-footer';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import {
  CoreNavigationBarComponent,
  type CoreNavigationBarItem,
} from '@/ui/navigation-bar/navigation-bar';
import { CoreSwipeSlidesComponent } from '@/ui/swipe-slides/swipe-slides';
import {
  ADDON_MOD_BOOK_COMPONENT,
  ADDON_MOD_BOOK_PAGE_NAME,
  AddonModBook,
  type AddonModBookTocChapter,
} from '../book-service';
import { AddonModBookSlidesItemsManagerSource, type ChapterSlide } from './slides-source';

/** A book, open: one leafs through its chapters. */
@Component({
  selector: 'page-addon-mod-book-contents',
  templateUrl: './contents-page.html',
  styleUrl: './contents-page.scss',
  imports: [
    CoreBackButton,
    CoreCollapsibleFooterDirective,
    CoreFormatTextComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreNavigationBarComponent,
    CoreSwipeSlidesComponent,
    CoreTagListComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModBookContentsPage
  extends CoreCoursePageLoad
  implements CorePageWithPlaces, OnDestroy
{
  readonly component = ADDON_MOD_BOOK_COMPONENT;
  readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;

  title = '';
  displayNavBar = true;
  navigationItems: CoreNavigationBarItem<AddonModBookTocChapter>[] = [];

  readonly manager = new CoreSlidesItemsManager<ChapterSlide, AddonModBookSlidesItemsManagerSource>(
    new AddonModBookSlidesItemsManagerSource(
      this.courseId,
      this.cmId,
      CoreTag.areTagsAvailableInSite(),
      CoreNavigator.getRouteNumberParam('chapterId'),
    ),
  );

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly source = this.manager.getSource();
  private readonly slides =
    viewChild<CoreSwipeSlidesComponent<ChapterSlide>>(CoreSwipeSlidesComponent);

  constructor() {
    super();
    this.manager.addListener({
      onSelectedItemUpdated: ({ id }) => void this.onChapterViewed(id),
    });
  }

  ngOnDestroy(): void {
    this.manager.destroy();
  }

  /** Where a link leads that stands in one of the chapters. */
  showPlace(path: string, { chapterId }: CoreRouteParams): boolean {
    const isHere = path === `${ADDON_MOD_BOOK_PAGE_NAME}/${this.courseId}/${this.cmId}/contents`;
    const chapter = this.source.chapters.find(({ id }) => id === chapterId);
    if (isHere) {
      this.changeChapter(chapter?.id);
    }

    return isHere && (!!chapter || !chapterId);
  }

  /** Shows a chapter, near or far. */
  changeChapter(id?: number): void {
    if (id) {
      this.slides()?.slideToItem({ id });
      void this.leadToChapter();
    }
  }

  /** Opens the table of contents. */
  async showToc(): Promise<void> {
    const { AddonModBookTocComponent } = await import('./toc');
    const chapterId = await CoreModals.openSideModal<number>({
      component: AddonModBookTocComponent,
      componentProps: {
        chapters: this.source.chapters,
        selected: this.manager.getSelectedItem()?.id,
        book: this.source.book,
      },
    });
    this.changeChapter(chapterId);
  }

  /** The page begins with the new chapter, and so does who reads by ear. */
  private async leadToChapter(): Promise<void> {
    const find = () => this.element.querySelector<HTMLElement>('.swiper-slide:not([inert]) h2');
    await CoreWait.nextTick();
    await untilModalsAreGone();
    // After quick taps, it is there only once the slides stand still.
    await CoreWait.waitFor(() => !!find(), { timeout: 1000 });
    const heading = find();
    if (heading) {
      focusForReading(heading);
    }
  }

  protected async fetchContent(): Promise<void> {
    const { book } = await this.source.loadBookData();
    this.displayNavBar = book.navstyle !== 0;
    this.title = book.name;
    await this.source.loadContents();
    await this.source.load();
    this.markPlace();
  }

  protected async invalidateContent(): Promise<void> {
    await this.source.invalidateContent();
  }

  private markPlace(): void {
    const selected = this.manager.getSelectedItem()?.id;
    this.navigationItems = this.source.chapters.map((chapter) => ({
      item: chapter,
      title: chapter.title,
      current: chapter.id === selected,
      enabled: true,
    }));
  }

  private async onChapterViewed(chapterId: number): Promise<void> {
    this.markPlace();
    const { module, book, chapters } = this.source;
    if (!module || !book) {
      return;
    }
    void AddonModBook.storeLastChapterViewed(book.id, chapterId, this.courseId);
    const { id, instance, name, completiondata } = module;
    await CoreUtils.ignoreErrors(AddonModBook.logView(instance, chapterId, this.courseId));
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_book_view_book',
      name,
      data: { id: instance, category: 'book', chapterid: chapterId },
      url: CoreUrl.addParamsToUrl(`/mod/book/view.php?id=${id}`, { chapterid: chapterId }),
    });
    const place = chapters.findIndex((chapter) => chapter.id === chapterId);
    if (place < 0 || place === chapters.length - 1) {
      void CoreCourse.checkModuleCompletion(this.courseId, completiondata);
    }
  }
}

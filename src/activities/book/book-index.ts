import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseResourceComponentBase } from '@/course/module/resource-base';
import { CoreCourse } from '@/services/course/course';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import {
  ADDON_MOD_BOOK_PAGE_NAME,
  AddonModBook,
  type AddonModBookTocChapter,
} from './book-service';
import { AddonModBookChapterListComponent } from './chapter-list';

/** A book, closed: its chapters, and where to go on reading. */
@Component({
  selector: 'addon-mod-book-index',
  template: `
    <core-course-activity [activity]="this">
      @if (chapters.length) {
        <div class="core-form-buttons">
          <ion-button (click)="read()">
            {{ 'addon.mod_book.' + (lastChapterId ? 'goonreading' : 'startreading') | translate }}
          </ion-button>
        </div>
        <addon-mod-book-chapter-list
          [chapters]="chapters"
          [selected]="lastChapterId"
          (choose)="read($event)"
        />
      } @else {
        <core-empty-box icon="fas-book-open" [message]="'addon.mod_book.nochapters' | translate" />
      }
    </core-course-activity>
  `,
  imports: [
    AddonModBookChapterListComponent,
    CoreCourseActivityComponent,
    CoreEmptyBoxComponent,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModBookIndexComponent extends CoreCourseResourceComponentBase {
  readonly provider = AddonModBook;

  protected chapters: AddonModBookTocChapter[] = [];
  protected lastChapterId?: number;

  /** The site hears of each chapter when it is read. */
  protected override checkCompletionAfterLog = false;

  private bookId?: number;

  /** Somebody comes back from reading. */
  override ionViewWillEnter(): void {
    void this.findLastChapter();
  }

  protected async fetchContent(): Promise<void> {
    const [book, contents] = await Promise.all([
      AddonModBook.getBook(this.courseId(), this.componentId),
      CoreCourse.getModuleContents(this.module(), this.courseId()),
    ]);
    this.bookId = book.id;
    this.chapters = AddonModBook.getTocList(contents);
    this.dataRetrieved.emit(book);
    await this.findLastChapter();
  }

  /** Without a chapter, the book opens where the person has stopped. */
  protected async read(chapterId?: number): Promise<void> {
    await CoreNavigator.navigateToSitePath(
      `${ADDON_MOD_BOOK_PAGE_NAME}/${this.courseId()}/${this.componentId}/contents`,
      { params: chapterId ? { chapterId } : {} },
    );
  }

  private async findLastChapter(): Promise<void> {
    if (this.bookId) {
      this.lastChapterId = await AddonModBook.getLastChapterViewed(this.bookId);
    }
  }
}

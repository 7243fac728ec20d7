import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleFile } from '@/services/course/course.contract';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreSlidesItemsSource } from '@/services/lists/slides-items-source';
import type { CoreTagItem } from '@/social/tag/tag.contract';
import type { AddonModBookRecord } from '../book.contract';
import {
  AddonModBook,
  type AddonModBookContentsMap,
  type AddonModBookTocChapter,
} from '../book-service';

export interface ChapterSlide {
  /** The id of the chapter. */
  id: number;
  title: string;
  content: string;
  tags: CoreTagItem[];
}

/** The chapters of a book as slides. */
export class AddonModBookSlidesItemsManagerSource extends CoreSlidesItemsSource<ChapterSlide> {
  module?: CoreCourseModuleData;
  book?: AddonModBookRecord;
  chapters: AddonModBookTocChapter[] = [];

  private contentsMap: AddonModBookContentsMap = {};

  constructor(
    readonly COURSE_ID: number,
    readonly CM_ID: number,
    readonly TAGS_ENABLED: boolean,
    initialChapterId?: number,
  ) {
    super(initialChapterId ? { id: initialChapterId } : undefined);
  }

  getItemId({ id }: Partial<ChapterSlide>): number {
    return id!;
  }

  /** Reads the book itself, and where the person has stopped reading unless they want a certain chapter. */
  async loadBookData(): Promise<{ module: CoreCourseModuleData; book: AddonModBookRecord }> {
    const module = await CoreCourse.getModule(this.CM_ID, this.COURSE_ID);
    const book = await AddonModBook.getBook(this.COURSE_ID, this.CM_ID);
    if (!this.initialItem) {
      const id = await AddonModBook.getLastChapterViewed(book.id);
      this.initialItem = id ? { id } : undefined;
    }
    Object.assign(this, { module, book });

    return { module, book };
  }

  async loadContents(): Promise<void> {
    const contents = await this.getModuleContents();
    this.contentsMap = AddonModBook.getContentsMap(contents);
    this.chapters = AddonModBook.getTocList(contents);
  }

  async loadItems(): Promise<ChapterSlide[]> {
    try {
      return await Promise.all(
        this.chapters.map(async ({ id, title }) => ({
          id,
          title,
          content: await AddonModBook.getChapterContent(this.contentsMap, id, this.CM_ID),
          tags: this.TAGS_ENABLED ? this.contentsMap[id].tags : [],
        })),
      );
    } catch (error) {
      throw CoreErrorHelper.getErrorMessageFromError(error)
        ? error
        : new CoreError(Translate.instant('addon.mod_book.errorchapter'));
    }
  }

  async invalidateContent(): Promise<void> {
    await Promise.all([
      AddonModBook.invalidateContent(this.CM_ID, this.COURSE_ID),
      CoreCourseModulePrefetchDelegate.invalidateCourseUpdates(this.COURSE_ID),
    ]);
  }

  private async getModuleContents(): Promise<CoreCourseModuleFile[]> {
    const { module } = this;
    if (!module) {
      return [];
    }
    try {
      return await CoreCourse.getModuleContents(module, this.COURSE_ID);
    } catch (error) {
      if (!module.contents) {
        throw error;
      }
      return module.contents;
    }
  }
}

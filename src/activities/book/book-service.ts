import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import type { CoreCourseModuleFile } from '@/services/course/course.contract';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import { CoreDb } from '@/services/db/db';
import { CoreError } from '@/services/errors/errors';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { AddonModBookChapterEntry, AddonModBookRecord } from './book.contract';
import { LAST_CHAPTERS_TABLE } from './book-table';

/** The owner of the files and stored answers of books. */
export const ADDON_MOD_BOOK_COMPONENT = 'mod_book';
/** The path of books in a site: "mod_book/2/120". */
export const ADDON_MOD_BOOK_PAGE_NAME = 'mod_book';

export interface AddonModBookTocChapter {
  id: number;
  title: string;
  isSubchapter: boolean;
}

export type AddonModBookContentsMap = Record<number, AddonModBookChapterEntry>;

/** Books: texts in chapters. */
@Injectable({ providedIn: 'root' })
export class AddonModBookProvider extends CoreActivityProviderBase {
  readonly modName = 'book';

  getBook(
    _courseId: number,
    cmid: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModBookRecord> {
    return this.readActivity(cmid, 'mod_book_get_book', { cmid }, options);
  }

  /** The chapters among the contents of a book's module, by id. */
  getContentsMap(contents: CoreCourseModuleFile[]): AddonModBookContentsMap {
    return Object.fromEntries(chaptersIn(contents).map((entry) => [entry.chapterid, entry]));
  }

  /** The chapters in the order of the book. */
  getTocList(contents: CoreCourseModuleFile[]): AddonModBookTocChapter[] {
    return chaptersIn(contents).map(({ chapterid, title, issubchapter }) => ({
      id: chapterid,
      title,
      isSubchapter: issubchapter,
    }));
  }

  async getChapterContent(
    contents: AddonModBookContentsMap,
    chapterId: number,
    _cmId?: number,
  ): Promise<string> {
    const { content } = contents[chapterId] ?? {};
    if (content === undefined) {
      throw new CoreError('');
    }

    return content;
  }

  /** The chapter that the person has read last. */
  async getLastChapterViewed(
    id: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<number | undefined> {
    const row = await CoreDb.site(siteId).getRecord<{ chapterid: number }>(LAST_CHAPTERS_TABLE, {
      id,
    });

    return row?.chapterid;
  }

  async storeLastChapterViewed(
    id: number,
    chapterid: number,
    _courseId?: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await CoreDb.site(siteId).insertRecord(LAST_CHAPTERS_TABLE, { id, chapterid });
  }

  /** Tells the site that the person reads a chapter, which may complete the book. */
  async logView(
    bookid: number,
    chapterid: number,
    courseId?: number,
    siteId?: string,
  ): Promise<void> {
    await CoreCourseLogHelper.log(
      'mod_book_view_chapter',
      { bookid, chapterid },
      { courseId, siteId },
    );
  }
}

export const AddonModBook = makeSingleton(AddonModBookProvider);

function chaptersIn(contents: CoreCourseModuleFile[]): AddonModBookChapterEntry[] {
  return contents.filter(
    (entry): entry is AddonModBookChapterEntry => entry.type === 'content' && 'chapterid' in entry,
  );
}

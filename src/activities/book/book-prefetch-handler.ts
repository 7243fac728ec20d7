import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseResourcePrefetchHandlerBase } from '@/services/delegates/courses/resource-prefetch-handler-base';
import { type CoreDownloadableFile, CoreFilepool } from '@/services/files/filepool';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreUtils } from '@/services/util/utils';
import { ADDON_MOD_BOOK_COMPONENT, AddonModBook } from './book-service';

/** Keeps books on the device: all chapters, with their pictures. */
@Injectable({ providedIn: 'root' })
export class AddonModBookPrefetchHandlerService extends CoreCourseResourcePrefetchHandlerBase {
  name = 'AddonModBook';
  modName = 'book';
  component = ADDON_MOD_BOOK_COMPONENT;
  protected override readonly provider = AddonModBook;
  override updatesNames = /^configuration$|^.*files$|^entries$/;

  /** What the description and the chapters show. The book's record is stored on the way. */
  protected override async getIntroFiles(
    module: CoreCourseModuleData,
    courseId: number,
    ignoreCache = false,
  ): Promise<CoreDownloadableFile[]> {
    const readingStrategy = ignoreCache ? CoreSitesReadingStrategy.SERVER_ONLY : undefined;
    const book = await CoreUtils.ignoreErrors(
      AddonModBook.getBook(courseId, module.id, { readingStrategy }),
    );
    const chapters = Object.values(AddonModBook.getContentsMap(module.contents ?? []));
    const texts = chapters.map(({ content }) => content).join(' ');

    return [
      ...this.getIntroFilesFromInstance(module, book),
      ...CoreFilepool.extractDownloadableFilesFromHtmlAsFakeFileObjects(texts),
    ];
  }
}

export const AddonModBookPrefetchHandler = makeSingleton(AddonModBookPrefetchHandlerService);

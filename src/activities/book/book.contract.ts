import type { CoreCourseModuleFile } from '../../services/course/course.contract';
import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';
import type { CoreTagItem } from '../../social/tag/tag.contract';

export interface AddonModBookRecord {
  /** The book's own id, not that of its module. */
  id: number;
  cmid: number;
  name: string;
  intro: string;
  /** Whether people are led from chapter to chapter. 0 for no. */
  navstyle: number;
}

/** A chapter stands among the contents of the book's module, in the order of the book, beside the files that it shows. */
export interface AddonModBookChapterEntry extends CoreCourseModuleFile {
  type: 'content';
  chapterid: number;
  title: string;
  /** Whether it is a part of the chapter before it. */
  issubchapter: boolean;
  /** Markup. */
  content: string;
  tags: CoreTagItem[];
}

declare global {
  interface SiteFunctions {
    mod_book_get_book: SiteFunction<{ cmid: number }, AddonModBookRecord>;
    /** Both by their own ids. */
    mod_book_view_chapter: SiteFunction<{ bookid: number; chapterid: number }, SiteDone>;
  }
}

/*
 * Gives every book on the site the same chapters, as contents of its course, as tags and through
 * the functions for opening a book. The chapters come from the resources and are never copied, so
 * what differs from book to book is worked out from its module. Seeding runs through all books and
 * only adds tags.
 */
import type { AddonModBookChapterEntry } from '../../src/activities/book/book.contract.ts';
import { contextOf } from '../core/contexts.ts';
import { fileUrl } from '../core/files.ts';
import { refuse } from '../core/refusal.ts';
import { meetCondition, requireActivity } from '../courses/activities.ts';
import { lastChange, markup, otherContents } from '../courses/contents.ts';
import { coursesOf } from '../courses/data.ts';
import { feature } from '../feature.ts';
import { chapters } from '../resources/seed.ts';
import resources from '../resources/index.ts';
import { tagItem, tagsOf } from '../tags/index.ts';

const area = 'mod_book/book_chapters';

otherContents.book = (module, call): AddonModBookChapterEntry[] =>
  chapters.map(({ id, title, text, isInside = false }) => {
    // Escaped ampersand, because the address ends up inside markup.
    const book = `${call.site.url}/mod/book/view.php?id=${module.id}&amp;chapterid=`;
    const content = markup(text, module.course, call).replaceAll('@book/', book);
    // The size is that of the finished content in bytes, so it has to be measured after the links
    // are replaced.
    return {
      type: 'content',
      chapterid: id,
      title: call.say(title),
      issubchapter: isInside,
      content,
      tags: tagsOf(call.site, area, id),
      filename: 'index.html',
      filepath: `/${id}/`,
      filesize: Buffer.byteLength(content),
      fileurl: fileUrl(call.site, {
        contextid: contextOf('module', module.id),
        component: 'course',
        area: 'content',
        itemid: 0,
        path: `${id}/index.html`,
      }),
      mimetype: 'text/html',
      timemodified: lastChange(module, call),
    };
  });

/** Books. All have the same chapters. */
export default feature({
  name: 'books',

  seed: (site) => {
    // Called for its effect alone, before the modules are searched for books.
    resources.of(site);
    const books = coursesOf(site).modules.filter(({ modname }) => modname === 'book');
    for (const module of books) {
      for (const { id, title, tags } of chapters) {
        if (tags) {
          // The same chapter id is tagged once for each book, and course and cmid tell them apart.
          tagItem(site, tags, {
            area,
            itemid: id,
            course: module.course,
            cmid: module.id,
            heading: title,
            path: `/mod/book/view.php?b=${module.instance}&chapterid=${id}`,
          });
        }
      }
    }
    return {};
  },

  functions: {
    mod_book_get_book: ({ cmid }, call) => {
      const module = requireActivity(call, 'book', { cmid });
      return {
        id: module.instance,
        cmid,
        name: call.say(module.name),
        intro: markup(module.description, module.course, call),
        navstyle: 1,
      };
    },

    mod_book_view_chapter: ({ bookid, chapterid }, call) => {
      const module = requireActivity(call, 'book', { instance: bookid });
      if (!chapters.some(({ id }) => id === chapterid)) {
        refuse('invalidrecord');
      }
      // Opening the last chapter is what counts as having viewed the book. The check above has
      // found a chapter, so the list can't be empty here.
      if (chapterid === chapters.at(-1)!.id) {
        meetCondition(call, module, 'view');
      }
      return { status: true };
    },
  },
});

/*
 * Runs the blog of a demo site: it seeds sample entries, lists and changes them, serves their
 * attachments and decides who may comment. An entry that comes in passes checkText before it is
 * stored, and recordOf turns a stored one into the answer. canSee stands before listing, changing,
 * files and comments alike, so a change to it reaches all four. Seeding does more than fill the
 * entries: it also writes tags, comments and the blocks of a course. Ids of sample entries follow
 * from their place in the list, which seeding and the blocks have to count in the same way.
 */
import type {
  AddonBlogEntriesFilter,
  AddonBlogEntry,
  AddonBlogEntryText,
} from '../../src/social/blog/blog.contract.ts';
import { addComment, countComments, guardComments } from '../comments/index.ts';
import { type Attachment, attachmentRecords, takeDrafts } from '../core/attachments.ts';
import { html } from '../core/html.ts';
import { authorOf } from '../core/person-records.ts';
import { refuse, Refusal } from '../core/refusal.ts';
import { onEarlierDay } from '../core/school-time.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import { newVersion, requireNewest } from '../core/versions.ts';
import { deleteRecords, newItem, type WrittenItem } from '../core/written-items.ts';
import { requireModule } from '../courses/contents.ts';
import { coursesOf, requireCourse, siteHomeId } from '../courses/data.ts';
import { type Call, feature } from '../feature.ts';
import { tagItem, tagsOf } from '../tags/index.ts';
import { type SampleEntry, sampleEntries } from './seed.ts';

/**
 * A courseid or coursemoduleid of 0 means that the entry isn't about a course or an activity, as
 * the checks here test for truth. An empty elsewhere stands for an entry written here.
 */
interface Entry extends WrittenItem {
  subject: Text;
  summary: Text;
  publishstate: AddonBlogEntryText['publishstate'];
  courseid: number;
  coursemoduleid: number;
  files: Attachment[];
  elsewhere: string;
}

interface Data {
  entries: Entry[];
  /** People who can read the blog, but not write in it. */
  readers: number[];
}

/**
 * Tags are written, filtered and read back under this one key. If one of those places used
 * another, the tags of an entry would no longer be found.
 */
const TAG_AREA = 'core/post';
const PHOTO_CLUB = 6;
const perPage = 10;
const mostFiles = 99;

const blogs = feature({
  name: 'blogs',

  // With 23 samples, the first gets id 23 and the last id 1. showBlocks works out the same numbers
  // for its links.
  seed: (site): Data => {
    showBlocks(site);

    return {
      // The newest comes first in the list, and has the highest id.
      entries: sampleEntries.map((sample, index) =>
        seedEntry(site, sample, sampleEntries.length - index),
      ),
      readers: [6],
    };
  },

  functions: {
    core_blog_get_access_information: (_, call) => ({ canwrite: canWrite(call) }),

    // Pages count from 0, so page 1 holds the entries at 10 to 19. The total is taken before the
    // cut, but after the filter, so it counts only what the caller may see. Entries of the same
    // moment are put in order by id, which keeps pages stable. Sorting works on the filtered copy
    // and leaves the stored list as it is.
    core_blog_get_entries: ({ page, ...filter }, call) => {
      const found = call.data.entries
        .filter((entry) => isWanted(entry, filter, call) && canSee(entry, call))
        .sort((a, b) => b.created - a.created || b.id - a.id);

      return {
        entries: found
          .slice(page * perPage, (page + 1) * perPage)
          .map((entry) => recordOf(entry, call)),
        totalentries: found.length,
      };
    },

    core_blog_view_entries: () => ({ status: true }),

    core_blog_add_entry: ({ attachmentsid, ...written }, call) => {
      if (!canWrite(call)) {
        refuse('nopermissions');
      }
      const { entries } = call.data;
      const entry: Entry = {
        ...newItem(entries, call, written),
        files: takeDrafts(call, attachmentsid, mostFiles),
        elsewhere: '',
        ...checkText(written, call),
      };
      // A text that checkText refuses throws before this, so the list never gets an entry with a
      // blank subject or an unknown state.
      entries.push(entry);

      return { entryid: entry.id };
    },

    core_blog_update_entry: ({ entryid, attachmentsid, ...written }, call) => {
      const entry = requireOwnEntry(entryid, call);
      requireNewest(entry, written);
      // The arguments are worked out before anything is assigned, so a refused text leaves the
      // entry unchanged. Without an attachmentsid the files stay as they were, while any given id
      // replaces them.
      Object.assign(entry, checkText(written, call), {
        ...newVersion(call.now, entry, written),
        ...(attachmentsid !== undefined && {
          files: takeDrafts(call, attachmentsid, mostFiles),
        }),
      });

      return { entryid };
    },

    core_blog_delete_entry: ({ entryid }, call) => {
      const entry = requireOwnEntry(entryid, call);
      deleteRecords(call.data.entries, (other) => other === entry);

      return { status: true };
    },
  },

  files: {
    blog: ({ itemid, path, user }, call) => {
      const entry = call.data.entries.find(({ id }) => id === itemid);

      // The person comes with the request for the file and takes the place of the caller in the
      // check. Without a person there is no file, even for a published entry.
      return entry && user && canSee(entry, { ...call, user })
        ? entry.files.find(({ filename }) => filename === path)
        : undefined;
    },
  },
});

export default blogs;

// Comments are kept elsewhere, so this reads the entries through the site. A hidden entry gets the
// same refusal as one that doesn't exist.
guardComments('blog', ({ itemid }, call) => {
  const entry = blogs.of(call.site).entries.find(({ id }) => id === itemid);
  if (!entry || !canSee(entry, call)) {
    refuse('invalidrecord');
  }
});

const canWrite = ({ data, user }: Call<Data>) => !data.readers.includes(user.id);

/** Drafts are for their authors, and what is about a course for those who can see that. */
function canSee({ userid, publishstate, courseid, coursemoduleid }: Entry, call: Call): boolean {
  // This comes first, so that authors still see their drafts, and also entries about a course that
  // they can no longer open.
  if (userid === call.user.id) {
    return true;
  }
  try {
    if (courseid) {
      requireCourse(call, courseid);
    }
    if (coursemoduleid) {
      requireModule(call, ({ id }) => id === coursemoduleid);
    }
  } catch (error) {
    // requireCourse and requireModule say no by throwing a Refusal, which here only means that the
    // entry is hidden. Anything else is a real error and goes on to the caller.
    if (error instanceof Refusal) {
      return false;
    }
    throw error;
  }

  return publishstate === 'site';
}

/**
 * A filter that is 0 or missing lets everything through, and those given must all match. A groupid
 * that no group has matches nothing, since the search for members then yields undefined.
 */
function isWanted(entry: Entry, filter: AddonBlogEntriesFilter, { site }: Call): boolean {
  const { userid, courseid, cmid, entryid, groupid, tagid } = filter;
  const group = coursesOf(site).groups.find(({ id }) => id === groupid);

  return (
    (!userid || entry.userid === userid) &&
    (!courseid || entry.courseid === courseid) &&
    (!cmid || entry.coursemoduleid === cmid) &&
    (!entryid || entry.id === entryid) &&
    (!groupid || !!group?.members.includes(entry.userid)) &&
    (!tagid || tagsOf(site, TAG_AREA, entry.id).some(({ id }) => id === tagid))
  );
}

/**
 * Someone else's draft is refused as if it didn't exist, and someone else's visible entry for lack
 * of permission. The order of the two checks keeps the existence of drafts hidden.
 */
function requireOwnEntry(wanted: number, call: Call<Data>): Entry {
  const entry = call.data.entries.find(({ id }) => id === wanted);
  if (!entry || !canSee(entry, call)) {
    return refuse('invalidrecord');
  }

  return entry.userid === call.user.id && canWrite(call) ? entry : refuse('nopermissions');
}

function checkText(written: AddonBlogEntryText, call: Call) {
  const { subject, summary, publishstate, courseid, coursemoduleid } = written;
  if (!subject.trim() || !summary.trim() || !['draft', 'site'].includes(publishstate)) {
    refuse('invalidparameter');
  }
  if (courseid) {
    requireCourse(call, courseid);
  }
  if (coursemoduleid) {
    requireModule(call, ({ id }) => id === coursemoduleid);
  }

  // Just these five fields go into the entry, whatever else was submitted. The subject loses its
  // outer spaces, the summary keeps them.
  return { subject: subject.trim(), summary, publishstate, courseid, coursemoduleid };
}

/**
 * seedEntry stores comments under this place and recordOf counts them there. It includes the
 * author’s id, so both have to pass the author and not the caller.
 */
const placeOf = ({ id, userid }: Pick<Entry, 'id' | 'userid'>) => ({
  contextlevel: 'user',
  instanceid: userid,
  component: 'blog',
  itemid: id,
  area: 'format_blog',
});

function recordOf(entry: Entry, { site, say }: Call): AddonBlogEntry {
  const { id, publishstate, courseid, coursemoduleid, files, elsewhere } = entry;
  const place = { contextid: 1, component: 'blog', area: 'attachment', itemid: id };

  // Times are rounded down for the answer only; sorting uses the stored ones.
  return {
    id,
    subject: say(entry.subject),
    summary: say(entry.summary),
    publishstate,
    courseid,
    coursemoduleid,
    ...authorOf(site, entry.userid),
    created: Math.floor(entry.created),
    lastmodified: Math.floor(entry.modified),
    attachmentfiles: attachmentRecords(site, place, files),
    tags: tagsOf(site, TAG_AREA, id),
    uniquehash: elsewhere,
    commentcount: countComments(site, placeOf(entry)),
  };
}

function seedEntry(site: DemoSite, sample: SampleEntry, id: number): Entry {
  const { by, daysAgo, title, text, course = 0, cmid = 0, changedAfter = 0, tags, files } = sample;
  const created = onEarlierDay(site.now, daysAgo);
  // The change is counted from the day of writing: with daysAgo 3 and changedAfter 1, the entry
  // was modified two days ago.
  const entry: Entry = {
    id,
    userid: by,
    subject: title,
    summary: text,
    publishstate: sample.isDraft ? 'draft' : 'site',
    courseid: course,
    coursemoduleid: cmid,
    created,
    modified: onEarlierDay(site.now, daysAgo - changedAfter),
    files: (files ?? []).map((file) => ({ ...file, modified: created })),
    elsewhere: sample.elsewhere ?? '',
  };
  // An entry without a course is tagged under the home page of the site, because course is 0 then.
  if (tags) {
    tagItem(site, tags, {
      area: TAG_AREA,
      itemid: id,
      course: course || siteHomeId,
      cmid: cmid || undefined,
      heading: title,
      path: `/blog/index.php?entryid=${id}`,
      userid: by,
    });
  }
  // Comments follow one another by the hour: the first comes 3600 seconds after the entry, the
  // second 7200.
  sample.comments?.forEach(({ by: userid, text }, index) =>
    addComment(site, placeOf(entry), { userid, text, time: created + (index + 1) * 3600 }),
  );

  return entry;
}

/** The photography club has the blocks of the blog beside its course. */
function showBlocks(site: DemoSite): void {
  const link = (query: string, text: string) =>
    html`<li><a href="${site.url}/blog/${query}">${text}</a></li>`.text;
  // Ids are given before the drafts are dropped, since they depend on the place in the full list.
  // Of 23 samples the second is a draft, so the four links go to 23, 21, 20 and 19.
  const recent = (language: 'en' | 'id') =>
    sampleEntries
      .map(({ title, isDraft }, index) => ({ title, isDraft, id: sampleEntries.length - index }))
      .filter(({ isDraft }) => !isDraft)
      .slice(0, 4)
      .map(({ title, id }) =>
        link(`index.php?entryid=${id}`, typeof title === 'string' ? title : title[language]),
      )
      .join('');
  // The course has to be on the site by now, or this assignment throws. It replaces whatever
  // blocks the course had.
  coursesOf(site).courses.find(({ id }) => id === PHOTO_CLUB)!.blocks = [
    {
      name: 'blog_menu',
      title: { en: 'Blog', id: 'Blog' },
      content: {
        en: `<ul>${link('index.php', 'All entries')}${link('edit.php?action=add', 'Write an entry')}</ul>`,
        id: `<ul>${link('index.php', 'Semua tulisan')}${link('edit.php?action=add', 'Tulis di blog')}</ul>`,
      },
    },
    {
      name: 'blog_recent',
      title: { en: 'New in the blog', id: 'Terbaru di blog' },
      content: { en: `<ul>${recent('en')}</ul>`, id: `<ul>${recent('id')}</ul>` },
    },
  ];
}

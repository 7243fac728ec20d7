/*
 * Keeps comments on the items of other features and serves reading, adding, changing and deleting
 * them. A place of five fields says what a comment belongs to, and isSame compares it wherever
 * comments are sought. The four calls check through requirePlace that the caller may see the
 * place, and after that whether they may write or delete. Other features use the exported
 * functions: to seed comments, to count them, or to register a guard that requirePlace runs.
 */
import type {
  CoreCommentsAreaParams,
  CoreCommentsItem,
} from '../../src/social/comments/comments.contract.ts';
import { html } from '../core/html.ts';
import { refuse, requireById } from '../core/refusal.ts';
import { ago, hour } from '../core/school-time.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import { deleteRecords, nextId } from '../core/written-items.ts';
import { requireModule } from '../courses/contents.ts';
import { requireCourse, teaches } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import { pictureComments } from './seed.ts';

interface Comment {
  id: number;
  place: CoreCommentsAreaParams;
  userid: number;
  text: Text;
  time: number;
}

interface Data {
  /**
   * Not kept in any order; reading sorts them.
   */
  comments: Comment[];
  /** Where nobody can write any more. */
  closed: CoreCommentsAreaParams[];
}

const perPage = 10;

/** The item of the try-outs. The one after it is closed, and the others have no comments yet. */
const picture = {
  contextlevel: 'course',
  instanceid: 2,
  component: 'local_tryout',
  itemid: 1,
  area: 'picture',
};

/**
 * Named before it is exported, because addComment and countComments below reach a site's data
 * through it.
 */
const comments = feature({
  name: 'comments',
  // The samples say how many hours ago they were written; the map turns that into a time and
  // numbers them from 1 in order of listing.
  seed: (site): Data => ({
    comments: [
      ...pictureComments.map(([hours, userid, text]) => ({ place: picture, userid, text, hours })),
      {
        place: { ...picture, itemid: 2 },
        userid: 3,
        text: {
          en: 'The vote is over, thank you all.',
          id: 'Pemungutan suara selesai, terima kasih.',
        },
        hours: 200,
      },
    ].map(({ hours, ...comment }, index) => ({
      ...comment,
      id: index + 1,
      time: ago(site.now, hours * hour),
    })),
    closed: [{ ...picture, itemid: 2 }],
  }),

  functions: {
    core_comment_get_comments: ({ page, ...place }, call) => {
      requirePlace(place, call);
      // Newest first. Comments of the same second fall back on the higher id, so pages don't
      // overlap by chance. Page 1 holds the eleventh to the twentieth, while count below tells the
      // number on all pages.
      const all = call.data.comments
        .filter((comment) => isSame(comment.place, place))
        .sort((a, b) => b.time - a.time || b.id - a.id);
      return {
        comments: all
          .slice(page * perPage, (page + 1) * perPage)
          .map((comment) => recordOf(comment, call)),
        canpost: canPost(place, call),
        count: all.length,
      };
    },

    core_comment_add_comment: ({ text, ...place }, call) => {
      requirePlace(place, call);
      // Seeing a closed place is still allowed, so this is checked apart from requirePlace.
      if (!canPost(place, call)) {
        refuse('commentsclosed', {
          en: 'Nobody can comment here any more.',
          id: 'Komentar di sini sudah ditutup.',
        });
      }
      const { data, user, now } = call;
      const id = nextId(data.comments);
      const comment = { id, place, userid: user.id, text: checkText(text), time: now };
      data.comments.push(comment);
      return recordOf(comment, call);
    },

    core_comment_update_comment: ({ id, text }, call) => {
      const comment = requireComment(id, call);
      // Stricter than deleting: neither a teacher nor an admin can change another person's words.
      if (comment.userid !== call.user.id) {
        refuse('nopermissions');
      }
      comment.text = checkText(text);
      return recordOf(comment, call);
    },

    core_comment_delete_comment: ({ id }, call) => {
      const comment = requireComment(id, call);
      if (!canDelete(comment, call)) {
        refuse('nopermissions');
      }
      deleteRecords(call.data.comments, (other) => other === comment);
      return { status: true };
    },
  },
});

export default comments;

/** Lets a feature begin with comments on its items. */
export function addComment(
  site: DemoSite,
  place: CoreCommentsAreaParams,
  comment: Pick<Comment, 'userid' | 'text' | 'time'>,
): void {
  // Skips the checks of the calls, since it runs for a feature and not for a person. It also works
  // on a closed place.
  const { comments: all } = comments.of(site);
  all.push({ ...comment, place, id: nextId(all) });
}

/** The same for several, an hour after each other. */
export const addComments = (
  site: DemoSite,
  place: CoreCommentsAreaParams,
  from: number,
  written: { by: number; text: Text }[] = [],
): void =>
  written.forEach(({ by: userid, text }, index) =>
    addComment(site, place, { userid, text, time: from + (index + 1) * 3600 }),
  );

/** How many comments an item has. */
export const countComments = (site: DemoSite, place: CoreCommentsAreaParams): number =>
  comments.of(site).comments.filter((comment) => isSame(comment.place, place)).length;

type Guard = (place: CoreCommentsAreaParams, call: Call) => void;
/**
 * Shared by all sites in the process and keyed by component. A second guard for the same component
 * replaces the first.
 */
const guards = new Map<string, Guard>();

/** Lets a feature refuse some of those who see an activity the comments on its items. */
export function guardComments(component: string, guard: Guard): void {
  guards.set(component, guard);
}

/** Fails unless the caller can see what is commented on. */
function requirePlace(place: CoreCommentsAreaParams, call: Call): void {
  const { contextlevel, instanceid, component } = place;
  // A guard refuses by throwing, as its result is ignored. Components without one go straight on
  // to the general checks.
  guards.get(component)?.(place, call);
  if (contextlevel === 'module') {
    requireModule(call, ({ id }) => id === instanceid);
  } else if (contextlevel === 'course') {
    requireCourse(call, instanceid);
  } else if (contextlevel === 'user' && !call.site.person(instanceid)) {
    refuse('invalidrecord');
  }
}

/**
 * Checks the place as well, so knowing an id is not enough to change or delete a comment that the
 * caller can't see.
 */
function requireComment(wanted: number, call: Call<Data>): Comment {
  const comment = requireById(call.data.comments, wanted);
  requirePlace(comment.place, call);
  return comment;
}

function canPost(place: CoreCommentsAreaParams, { data }: Call<Data>): boolean {
  return !data.closed.some((closed) => isSame(closed, place));
}

function canDelete({ userid, place }: Comment, call: Call): boolean {
  const { site, user } = call;
  const { contextlevel, instanceid } = place;
  // The course whose teachers may delete: that of the module, or the instance itself in a course.
  // Elsewhere it is false, which leaves the author and admins.
  const course =
    contextlevel === 'module'
      ? requireModule(call, ({ id }) => id === instanceid).course
      : contextlevel === 'course' && instanceid;
  return userid === user.id || !!user.admin || (!!course && teaches(site, user, course));
}

/**
 * Line breaks are turned into markup after html has handled the text, so that they stay markup.
 * The time is cut to whole seconds, and delete is worked out for the present caller.
 */
function recordOf(comment: Comment, call: Call): CoreCommentsItem {
  const { id, userid, text, time } = comment;
  return {
    id,
    userid,
    content: html`${call.say(text)}`.text.replace(/\r?\n/g, '<br>'),
    timecreated: Math.floor(time),
    delete: canDelete(comment, call),
  };
}

/**
 * Refuses text of nothing but white space, yet returns the rest untrimmed.
 */
function checkText(text: string): string {
  return text.trim() ? text : refuse('invalidparameter');
}

/**
 * Compares all five fields, because items that differ only in area or itemid have separate
 * comments: item 1 of the try-outs is open while item 2 is closed.
 */
function isSame(a: CoreCommentsAreaParams, b: CoreCommentsAreaParams): boolean {
  return (
    a.contextlevel === b.contextlevel &&
    a.instanceid === b.instanceid &&
    a.component === b.component &&
    a.itemid === b.itemid &&
    a.area === b.area
  );
}

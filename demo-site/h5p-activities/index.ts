/*
 * Answers the web service calls, file requests and player page for the H5P activities of the demo
 * site. Attempts and saved states lie in the feature's data; the seed fills in past attempts and
 * grades them, and saving results adds new ones. Points, completion and attempt numbers are not
 * stored but worked out from the statements at each request. Saving therefore adds the statements
 * first, and then sets the grade and checks the completion condition from what the records now
 * say.
 */
import { createHash } from 'node:crypto';

import type { SiteParams } from '../../src/services/sites/protocol.contract.ts';
import { contextOf, idOfContext } from '../core/contexts.ts';
import { fileUrl } from '../core/files.ts';
import { refuse } from '../core/refusal.ts';
import type { DemoSite } from '../core/site.ts';
import { nextId } from '../core/written-items.ts';
import {
  meetCondition,
  requireActivity,
  requireParticipant,
  requireTeacher,
} from '../courses/activities.ts';
import { addModules, coursesOf, teaches } from '../courses/data.ts';
import type { Module } from '../courses/seed.ts';
import { feature, type Call } from '../feature.ts';
import { setGrade } from '../grades/index.ts';
import { exercises } from './exercises.ts';
import { packageOf } from './package.ts';
import { playerPage } from './player-page.ts';
import { type Attempt, bestOf, gradeOf, recordOf, resultsOf } from './results.ts';
import { activities, type Activity, oddSection, seedAttempts, texts } from './seed.ts';

interface Data {
  /**
   * The position in this list gives an attempt its number for the person, so new ones must be
   * added at the end.
   */
  attempts: Attempt[];
  /** Where people have stopped. */
  states: {
    activity: number;
    userid: number;
    attemptkey: string;
    /**
     * Null after a reset; the activity is then reported without a state.
     */
    value: string | null;
    time: number;
  }[];
}

const PER_PAGE = 20;

export default feature({
  name: 'h5p-activities',

  seed: (site): Data => {
    addModules(site, [...activities.map(({ module }) => module), ...texts], oddSection);
    const attempts = seedAttempts(site.now);
    // The map keeps one entry per activity and person, so a grade is worked out once from all
    // their attempts. The index activity - 1 relies on instances counting from 1 in the order of
    // the activities list.
    new Map(attempts.map((attempt) => [`${attempt.activity} ${attempt.userid}`, attempt])).forEach(
      ({ activity, userid }) => grade(site, activities[activity - 1], userid, attempts),
    );
    return { attempts, states: [] };
  },

  functions: {
    mod_h5pactivity_get_h5pactivity: ({ cmid }, call) => {
      const { site, user, say, language, data } = call;
      const module = requireActivity(call, 'h5pactivity', { cmid });
      const { exercise, grademethod, isForgetful } = activityOf(module);
      const isTeacher = teaches(site, user, module.course);
      // Built in the language of the call, so the two languages have different packages and
      // different addresses.
      const zip = packageOf(exercise, language);
      // The itemid is made from the first 32 bits of the hash, shortened to 24, so it stays below
      // 16777216. It follows the bytes of the package: the same content keeps its address, and
      // changed content gets a new one.
      const packageurl = fileUrl(site, {
        contextid: contextOf('module', cmid),
        component: 'mod_h5pactivity',
        area: 'package',
        itemid: createHash('sha1').update(zip).digest().readUInt32BE() >>> 8,
        path: `${exercise.name}-${language}.h5p`,
      });
      const state = data.states.find(isOf(module, user.id));

      return {
        ...{
          id: module.instance,
          coursemodule: cmid,
          course: module.course,
          grademethod,
          packageurl,
        },
        name: say(module.name),
        embedurl: `${site.url}/h5p/embed.php?${new URLSearchParams({ url: packageurl })}`,
        enabletracking: !isTeacher,
        savestate: !isForgetful,
        canreview: isTeacher,
        attemptscount: attemptsOf(module, user.id, call).length,
        state: state?.value ? { attemptkey: state.attemptkey, value: state.value } : undefined,
      };
    },

    mod_h5pactivity_view_h5pactivity: ({ h5pactivityid }, call) => {
      meetCondition(
        call,
        requireActivity(call, 'h5pactivity', { instance: h5pactivityid }),
        'view',
      );
      return { status: true };
    },

    mod_h5pactivity_save_results: saveResults,

    mod_h5pactivity_get_user_attempts: ({ h5pactivityid, userid }, call) => {
      const module = requireActivity(call, 'h5pactivity', { instance: h5pactivityid });
      // People may read their own attempts; for those of somebody else they must be a teacher of
      // the activity.
      if (userid !== call.user.id) {
        requireTeacher(call, module);
      }
      return userAttempts(module, userid, call);
    },

    mod_h5pactivity_get_users_attempts: ({ h5pactivityid, page }, call) => {
      const module = requireActivity(call, 'h5pactivity', { instance: h5pactivityid });
      requireTeacher(call, module);
      const all = coursesOf(call.site).enrolments.filter(
        ({ courseid, role }) => courseid === module.course && role === 'student',
      );
      // Pages count from 0. With 45 students, page 1 ends at 40 and has more after it, while page
      // 2 holds the last five. With exactly 20, page 0 is already the last.
      const end = (page + 1) * PER_PAGE;
      return {
        users: all
          .slice(page * PER_PAGE, end)
          .map(({ userid }) => userAttempts(module, userid, call)),
        hasmore: all.length > end,
      };
    },

    mod_h5pactivity_get_attempt_results: ({ h5pactivityid, attemptid }, call) => {
      const module = requireActivity(call, 'h5pactivity', { instance: h5pactivityid });
      // The id must belong to the activity that was asked for, as the check for teachers below is
      // made against that activity.
      const attempt =
        call.data.attempts.find(
          ({ id, activity }) => id === attemptid && activity === h5pactivityid,
        ) ?? refuse('invalidrecord');
      if (attempt.userid !== call.user.id) {
        requireTeacher(call, module);
      }
      // Goes through the whole list of the person again, because the number of the attempt comes
      // from its place there.
      const record = attemptsOf(module, attempt.userid, call).find(({ id }) => id === attemptid)!;
      return { ...record, results: resultsOf(attempt, call.say) };
    },

    mod_h5pactivity_log_report_viewed: ({ h5pactivityid }, call) => {
      requireActivity(call, 'h5pactivity', { instance: h5pactivityid });
      return { status: true };
    },
  },

  files: {
    // Without a user or a module context there is no file. Otherwise requireActivity decides with
    // the user of the file request in place of the one in the call.
    mod_h5pactivity: ({ contextid, path, user }, call) => {
      const cmid = idOfContext('module', contextid);
      const module = user && cmid && requireActivity({ ...call, user }, 'h5pactivity', { cmid });

      return module ? packageFile(path) : undefined;
    },
    // Contents embedded in texts lie in the system context, so there is no activity to ask about,
    // just whether there is a user.
    core_h5p: ({ path, user }) => (user ? packageFile(path) : undefined),
  },

  pages: { '/h5p/embed.php': playerPage },
});

/** "water-en.h5p" */
function packageFile(filename: string) {
  // When the name doesn't fit, name is undefined, no exercise is found, and the result is
  // undefined. The language can thus be relied on once an exercise was found.
  const [, name, language] = /^(\w+)-(en|id)\.h5p$/.exec(filename) ?? [];
  const exercise = exercises.find((entry) => entry.name === name);

  return exercise && { filename, content: packageOf(exercise, language as 'en' | 'id') };
}

const activityOf = ({ instance }: Module): Activity =>
  activities.find(({ module }) => module.instance === instance) ?? refuse('invalidrecord');

/**
 * Takes the module and person first and gives back a test, which fits attempts as well as saved
 * states because both have activity and userid.
 */
const isOf =
  ({ instance }: Module, person: number) =>
  ({ activity, userid }: { activity: number; userid: number }) =>
    activity === instance && userid === person;

/**
 * Numbers start at 1 for each person and activity, whatever the ids of the attempts are.
 */
const recordsOf = (module: Module, userid: number, attempts: Attempt[]) =>
  attempts.filter(isOf(module, userid)).map((attempt, index) => recordOf(attempt, index + 1));

const attemptsOf = (module: Module, userid: number, { data }: Call<Data>) =>
  recordsOf(module, userid, data.attempts);

function grade(
  site: DemoSite,
  { module, grademethod }: Activity,
  person: number,
  attempts: Attempt[],
): void {
  // Undefined means that the activity isn't graded or no attempt counts yet; a grade that is
  // already there then stays as it is.
  const points = gradeOf(grademethod, recordsOf(module, person, attempts));
  if (points !== undefined) {
    setGrade(site, { cmid: module.id, person, grade: Math.round(points) });
  }
}

function userAttempts(module: Module, userid: number, call: Call<Data>) {
  const attempts = attemptsOf(module, userid, call);
  // Only where the best attempt counts is there one to point out. With an average, or before the
  // first complete attempt, scored stays undefined.
  const best = activityOf(module).grademethod === 1 && bestOf(attempts);

  return {
    ...{ userid, attempts },
    scored: best
      ? {
          title: call.say({ en: 'Counts for the grade', id: 'Dihitung untuk nilai' }),
          attempts: [best],
        }
      : undefined,
  };
}

/** Counts each statement once, however often it comes, and in the order in which people have worked. */
function saveResults(
  { h5pactivityid, statements, state }: SiteParams<'mod_h5pactivity_save_results'>,
  call: Call<Data>,
) {
  const { site, user, now, data } = call;
  const module = requireActivity(call, 'h5pactivity', { instance: h5pactivityid });
  requireParticipant(call, module);
  const activity = activityOf(module);

  for (const { attemptkey: key, age, ...statement } of statements) {
    // The age says how many seconds ago it happened, so work sent late keeps its real time. With
    // now at 1000, an age of 100 and a duration of 30, the statement gets 900 and a new attempt
    // begins at 870.
    const time = now - age;
    // Searches the person's own attempts in this activity, so the same key from somebody else
    // opens a separate attempt.
    let attempt = data.attempts.filter(isOf(module, user.id)).find((entry) => entry.key === key);
    if (!attempt) {
      const id = nextId(data.attempts);
      const begun = Math.round(time - statement.duration);
      attempt = { id, activity: h5pactivityid, userid: user.id, key, begun, statements: [] };
      data.attempts.push(attempt);
    }
    // The first version of a statement wins. Ids are compared within one attempt, which makes it
    // harmless to send a whole batch again after a lost answer.
    if (!attempt.statements.some(({ id }) => id === statement.id)) {
      attempt.statements.push({ ...statement, time });
    }
  }
  if (state && !activity.isForgetful) {
    const time = now - state.age;
    const former = data.states.find(isOf(module, user.id));
    // A state that arrives late must not replace a newer one, perhaps from another device. At
    // equal times the one that came last wins.
    if (!former || former.time <= time) {
      // Takes out the former state before adding the new one, so that there is at most one per
      // person and activity.
      data.states = data.states.filter((entry) => entry !== former);
      const { attemptkey, value } = state;
      data.states.push({ activity: h5pactivityid, userid: user.id, attemptkey, value, time });
    }
  }

  // Must follow the loop, since grade and completion are worked out from the statements just
  // added.
  grade(site, activity, user.id, data.attempts);
  if (attemptsOf(module, user.id, call).some(({ completion }) => completion)) {
    meetCondition(call, module, 'submit');
  }

  return { status: true };
}

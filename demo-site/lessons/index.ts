/*
 * Answers the web service calls, the essay page and the sound files of lessons. Most handlers
 * first get a place from places.ts, which checks access and holds the lesson, its rules and the
 * caller's retakes, and then leave the judging to the shared lesson rules. Answers are added to
 * the steps of an open retake; finishing sets its end time, and only then does it count for the
 * gradebook. Sending a step or a finish again finds what is stored instead of recording it twice.
 */
import type { AddonModLessonAccessInfo } from '../../src/activities/lesson/lesson.contract.ts';
import {
  END_OF_LESSON,
  judge,
  resultOf,
  showPage,
  whereToGoOn,
  withSteps,
} from '../../src/activities/lesson/lesson-rules.contract.ts';
import { contextOf, idOfContext } from '../core/contexts.ts';
import { fileUrl, mimetypeOf } from '../core/files.ts';
import { signedIn } from '../core/pages.ts';
import { refuse } from '../core/refusal.ts';
import { meetCondition, noteView, requireActivity, requireTeacher } from '../courses/activities.ts';
import { addModule, coursesOf, preparedAt, teaches } from '../courses/data.ts';
import { SPECIAL_CASES } from '../courses/special-cases.ts';
import { feature, type Call } from '../feature.ts';
import { playNotes } from '../media/sounds.ts';
import { essayPage, gradeEssay } from './essays.ts';
import {
  begin,
  isUnlocked,
  openRetake,
  putIntoGradebook,
  reasonsAgainst,
  requireLesson,
  requirePlayable,
  requireRetake,
  requireReviewed,
  requireUnlocked,
  within,
  type Data,
  type Place,
} from './places.ts';
import type { Lesson, Retake } from './records.ts';
import { overviewOf, userRetake } from './reports.ts';
import { lessonModules, lessonsSection, seedLessons, seedRetakes } from './seed.ts';

export default feature({
  name: 'lessons',

  seed: (site): Data => {
    // The course for special cases must be there before this runs, as its absence isn't handled.
    const { sections } = coursesOf(site).courses.find(({ id }) => id === SPECIAL_CASES)!;
    // push returns the new length, so one less is the index of the section just added: with three
    // sections before, push gives 4 and the modules go to index 3.
    lessonModules(sections.push(lessonsSection) - 1).forEach((module) => addModule(site, module));
    const data = { lessons: seedLessons(site.now), retakes: seedRetakes(site.now) };
    // The modules must have been added by now, because the gradebook step looks up the module that
    // belongs to each lesson.
    data.retakes.forEach((retake) => putIntoGradebook(site, retake, data));
    return data;
  },

  functions: {
    // A missing or wrong password isn't refused here. The lesson comes back without its pages and
    // media files, and the access part gives the reason.
    mod_lesson_get_lesson: ({ cmid, password }, call) => {
      const place = requireLesson(call, { cmid });
      const { lesson, module, rules } = place;
      const { review, maxattempts, minquestions, feedback } = rules;
      const isOpen = isUnlocked(place, call, password);
      // Both sizes are 0 when the lesson has no slideshow.
      const [mediawidth, mediaheight] = lesson.slideshow ?? [0, 0];
      const { media } = lesson;
      return {
        ...{ review, maxattempts, minquestions, feedback },
        id: lesson.id,
        coursemodule: cmid,
        course: module.course,
        name: call.say(module.name),
        timelimit: lesson.timelimit ?? 0,
        retake: lesson.retake ?? true,
        canreview: !!lesson.canreview,
        allowofflineattempts: !!lesson.isOffline,
        progressbar: !!lesson.progressbar,
        ongoing: !!lesson.ongoing,
        displaymenu: !!lesson.displaymenu,
        slideshow: !!lesson.slideshow,
        ...{ mediawidth, mediaheight },
        completiontimespent: lesson.completiontimespent ?? 0,
        grade: module.grading?.grade ?? 0,
        activitylink: linkToNext(lesson, call),
        access: accessTo(place, call, isOpen),
        mediafiles:
          media && isOpen
            ? [
                {
                  filename: media.filename,
                  filepath: '/',
                  filesize: playNotes(media.notes).length,
                  fileurl: fileUrl(call.site, {
                    contextid: contextOf('module', cmid),
                    component: 'mod_lesson',
                    area: 'mediafile',
                    itemid: 0,
                    path: media.filename,
                  }),
                  timemodified: preparedAt(call.site),
                  mimetype: mimetypeOf(media.filename).split(';')[0],
                },
              ]
            : [],
        pages: isOpen
          ? rules.pages.map(({ id, title, display, displayinmenublock }) => ({
              ...{ id, title, display, displayinmenublock },
            }))
          : [],
      };
    },

    mod_lesson_view_lesson: ({ lessonid }, call) =>
      noteView(call, requireActivity(call, 'lesson', { instance: lessonid })),

    mod_lesson_get_pages_possible_jumps: ({ lessonid, password }, call) => {
      const place = requireUnlocked(call, lessonid, password);
      const isTeacher = teaches(call.site, call.user, place.module.course);
      // The pages contain the score and the jump of every answer, so other learners are refused
      // even with the right password.
      return place.lesson.isOffline || isTeacher ? place.rules.pages : refuse('nopermissions');
    },

    mod_lesson_launch_attempt: ({ lessonid, password }, call) => {
      const place = requirePlayable(call, lessonid, password);
      const { timelimit } = place.lesson;
      // Launching again goes on with the open retake and keeps its start time, so it doesn't win
      // extra time. begin runs only when no retake is open.
      const { starttime } = openRetake(place) ?? begin(place, call, call.now);
      const messages = timelimit
        ? [
            {
              en: `You have ${timelimit} seconds. What you haven’t answered by then counts as wrong.`,
              id: `Waktu Anda ${timelimit} detik. Soal yang belum dijawab dianggap salah.`,
            },
          ]
        : [];
      return {
        starttime,
        timenow: call.now,
        messages: messages.map((text) => ({ message: call.say(text) })),
      };
    },

    mod_lesson_get_page_data: ({ lessonid, pageid, review, password }, call) => {
      const place = requireUnlocked(call, lessonid, password);
      // A review shows the last finished retake and is refused if there is none. Otherwise the
      // open retake is used, and without one the page is shown as if no step had been taken.
      const retake = review ? requireReviewed(place) : openRetake(place);
      return showPage(place.rules, retake?.steps ?? [], pageid);
    },

    mod_lesson_process_page: ({ lessonid, retake: number, starttime, step, password }, call) => {
      const place = requirePlayable(call, lessonid, password);
      // Looks through all of the caller's retakes, finished ones too, so a step that is sent again
      // is recognised by its id before requireRetake could refuse it or begin another retake.
      const known = place.retakes.find(({ steps }) => steps.some(({ id }) => id === step.id));
      const retake = known ?? requireRetake(place, call, number, starttime);
      if (!known) {
        // Picks the fields one by one, so whatever else the sender puts into the step isn't
        // stored.
        const { id, pageid, given, time } = step;
        // Only teachers give points to essays.
        const taken = { id, pageid, given, time: within(time, retake.starttime, call.now) };
        retake.steps = withSteps(retake.steps, [taken]);
      }
      // The position is looked up by id, so it holds wherever withSteps has put the step.
      const at = retake.steps.findIndex(({ id }) => id === step.id);
      // Judges the stored step against those before it only. A repeated call therefore gets the
      // answer to what was stored first, even if other steps have followed or the repeat carries
      // another answer.
      return judge(place.rules, retake.steps.slice(0, at), retake.steps[at]);
    },

    mod_lesson_review_page: ({ lessonid, pageid, given, password }, call) => {
      const place = requireUnlocked(call, lessonid, password);
      requireReviewed(place);
      // Judged without earlier steps and not stored, so trying answers in a review changes neither
      // the retake nor the grade.
      return { ...judge(place.rules, [], { pageid, given }), reviewmode: true };
    },

    mod_lesson_finish_attempt: (params, call) => {
      const { lessonid, retake: number, starttime, time, outoftime, password } = params;
      // Only the password is checked at first. In a lesson that can be taken once, requirePlayable
      // would refuse a repeated finish because the lesson is already finished.
      const place = requireUnlocked(call, lessonid, password);
      const { module, retakes } = place;
      const known = retakes.find(
        (retake) => retake.number === number && retake.endtime !== undefined,
      );
      // A finish sent again gets the stored result, and its end time and grade stay as they were.
      if (known) {
        return reached(place, known);
      }
      requirePlayable(call, lessonid, password);
      // May begin the retake here if none is open and the lesson has no time limit.
      const retake = requireRetake(place, call, number, starttime);
      // Keeps the end between the start of the retake and the present, whatever the device's clock
      // says.
      const endtime = within(time, retake.starttime, call.now);
      Object.assign(retake, { endtime, ...(outoftime && { outoftime }) });
      // The end time has to be set before this, since retakes without one are ignored in the
      // gradebook.
      putIntoGradebook(call.site, retake, call.data);
      meetCondition(call, module, 'submit');
      return reached(place, retake);
    },

    mod_lesson_get_attempts_overview: ({ lessonid, groupid }, call) => {
      const place = requireLesson(call, { instance: lessonid });
      requireTeacher(call, place.module);
      return overviewOf(place.module, place.rules, call, groupid);
    },

    mod_lesson_get_user_attempt: ({ lessonid, userid, lessonattempt }, call) => {
      const place = requireLesson(call, { instance: lessonid });
      // People may look at their own retakes; those of others need a teacher.
      if (userid !== call.user.id) {
        requireTeacher(call, place.module);
      }
      return userRetake(place.rules, call, { lesson: lessonid, userid, number: lessonattempt });
    },

    mod_lesson_grade_essay: gradeEssay,
  },

  pages: { '/mod/lesson/essay.php': signedIn(essayPage) },

  files: {
    mod_lesson: ({ contextid, path, user }, call) => {
      const cmid = idOfContext('module', contextid);
      // The user is put into the call because requireLesson reads call.user. Without a user or a
      // module for the context there is no file.
      const media =
        user && cmid ? requireLesson({ ...call, user }, { cmid }).lesson.media : undefined;
      // A lesson has one sound at most, so any other path gives undefined.
      return media?.filename === path
        ? { filename: path, content: playNotes(media.notes) }
        : undefined;
    },
  },
});

/**
 * Tells what the caller may do with the lesson and where they left off. isOpen is handed in
 * because the password came with the request and isn't part of the place.
 */
function accessTo(place: Place, call: Call<Data>, isOpen: boolean): AddonModLessonAccessInfo {
  const { module, rules, retakes } = place;
  const isTeacher = teaches(call.site, call.user, module.course);
  const open = openRetake(place);

  // A lesson without pages starts at its end. Without an unfinished retake, open stays undefined;
  // the finished ones are only counted.
  return {
    canmanage: isTeacher,
    canviewreports: isTeacher,
    attemptscount: retakes.filter(({ endtime }) => endtime !== undefined).length,
    firstpageid: rules.pages[0]?.id ?? END_OF_LESSON,
    preventaccessreasons: reasonsAgainst(place, call, isOpen),
    open: open && {
      starttime: open.starttime,
      pageid: whereToGoOn(rules, open.steps),
      steps: open.steps,
    },
  };
}

/**
 * A missing end time falls back to the start, which makes the time spent zero.
 */
const reached = ({ rules }: Place, { steps, starttime, endtime = starttime, outoftime }: Retake) =>
  resultOf(rules, steps, { starttime, endtime, outoftime: !!outoftime });

function linkToNext({ nextModule }: Lesson, { site, say }: Call<Data>): string | undefined {
  // Without a next module, or with an id that isn't found, this is undefined and so is the link.
  const next = coursesOf(site).modules.find(({ id }) => id === nextModule);

  return (
    next &&
    `<a href="${site.url}/mod/${next.modname}/view.php?id=${next.id}">${say({
      en: 'Go on with',
      id: 'Lanjut ke',
    })} ${say(next.name)}</a>`
  );
}

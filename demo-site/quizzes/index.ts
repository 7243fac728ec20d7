/*
 * Answers the calls about quizzes: it describes a quiz, starts attempts, takes answers, closes
 * attempts and shows them again. Calls about one attempt go through requireAttempt, which checks
 * who asks and lets the time take effect before anything else reads the state. Answers are written
 * into the responses of the attempt, which stays in the shared data and is changed in place. When
 * an attempt closes, the best share among the person's finished attempts goes into the gradebook.
 * What the app sees of an attempt is built by record and shownQuestions.
 */
import type {
  AddonModQuizAnswers,
  AddonModQuizAttempt,
  AddonModQuizSiteQuestion,
} from '../../src/activities/quiz/quiz.contract.ts';
import { draftFiles } from '../core/drafts.ts';
import { fileUrl } from '../core/files.ts';
import { fullName } from '../core/people.ts';
import { refuse, requireById } from '../core/refusal.ts';
import type { DemoSite } from '../core/site.ts';
import { nextId } from '../core/written-items.ts';
import {
  meetCondition,
  noteView,
  requireActivity,
  requireOpen,
  requireParticipant,
} from '../courses/activities.ts';
import { addModule, coursesOf, teaches } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import { notify } from '../notifications/data.ts';
import {
  answersTo,
  begin,
  endOf,
  finish,
  followTime,
  fractionOf,
  highestMarks,
  isClosed,
  marksOfAttempt,
  prefixOf,
  questionsOf,
  stateOf,
  type Attempt,
  type Quiz,
} from './attempts.ts';
import { questionMarkup } from './markup.ts';
import { rules } from './plugins.ts';
import { statusTexts, typeOf, type Question } from './questions.ts';
import type { Module } from '../courses/seed.ts';
import { quizzesSection, seedQuizzes } from './seed.ts';
import { SPECIAL_CASES } from '../courses/special-cases.ts';
import { getGrade, setGrade } from '../grades/index.ts';

interface Data {
  quizzes: Quiz[];
  attempts: Attempt[];
}

/** Everything that a call about one attempt needs. */
interface Place {
  attempt: Attempt;
  quiz: Quiz;
  module: Module;
}

/**
 * As a wanted page this means all of them at once. nextpage uses -1 too, but there it says that no
 * page follows.
 */
const PAGE_OF_ALL = -1;

export default feature({
  name: 'quizzes',

  seed: (site): Data => {
    const { sections } = coursesOf(site).courses.find(({ id }) => id === SPECIAL_CASES)!;
    const section = sections.push(quizzesSection) - 1;
    const { modules, ...data } = seedQuizzes(site, section);
    modules.forEach((module) => addModule(site, module));
    // These attempts never go through a submission, so their grades and met conditions are entered
    // here. The list of attempts is handed over as an argument because there is no call with data
    // yet.
    for (const attempt of data.attempts.filter(isClosed)) {
      const quiz = data.quizzes.find(({ id }) => id === attempt.quiz)!;
      const module = modules.find(({ instance }) => instance === quiz.id)!;
      putIntoGradebook(site, { attempt, quiz, module }, data.attempts);
      const { userid, timefinish: time = site.now } = attempt;
      coursesOf(site).met.push({ cmid: module.id, userid, rule: 'submit', time });
    }

    return data;
  },

  functions: {
    mod_quiz_get_quiz: ({ cmid }, call) => {
      const module = requireActivity(call, 'quiz', { cmid });
      const quiz = quizOf(module, call);
      const attempts = ownAttempts(quiz, module, call);
      // The remark is based only on attempts whose review the caller may see, so it doesn't tell a
      // result before the review does.
      const seen = attempts.filter((attempt) => seesReview(quiz, attempt, call));
      const best = bestShare(quiz, seen);
      const grade = getGrade(call.site, { cmid, person: call.user.id });
      // A share is scaled to this: 0.75 becomes 7.5 out of 10. That product only fills in where
      // the gradebook has no value.
      const highest = module.grading?.grade ?? 10;
      const questions = questionsOf(quiz);
      return {
        id: quiz.id,
        coursemodule: cmid,
        course: module.course,
        name: call.say(module.name),
        timeopen: quiz.timeopen,
        timeclose: quiz.timeclose,
        timelimit: quiz.timelimit,
        graceperiod: quiz.graceperiod,
        autosaveperiod: quiz.autosaveperiod,
        preferredbehaviour: quiz.behaviour,
        navmethod: quiz.isSequential ? 'sequential' : 'free',
        allowofflineattempts: !!quiz.isOffline,
        maxattempts: quiz.maxattempts ?? 0,
        grademethod: 'highest',
        sumgrades: highestMarks(quiz),
        grade: highest,
        decimalpoints: 2,
        hasquestions: Number(questions.length > 0),
        questiontypes: [...new Set(questions.map(({ question }) => typeOf(question)))],
        activerulenames: rulesOf(quiz),
        preventnewattemptreasons: reasonsAgainst(quiz, attempts, call),
        attempts: attempts.map((attempt) => record({ attempt, quiz, module }, call)),
        finalgrade: grade?.value ?? (best === undefined ? undefined : best * highest),
        gradeoverridden: grade?.overridden,
        gradebookfeedback: grade?.feedback && call.say(grade.feedback),
        overallfeedback: remarkOn(quiz, best, call),
      };
    },

    mod_quiz_view_quiz: ({ quizid }, call) =>
      noteView(call, requireActivity(call, 'quiz', { instance: quizid })),

    mod_quiz_start_attempt: ({ quizid, preflightdata }, call) => {
      const module = requireActivity(call, 'quiz', { instance: quizid });
      const quiz = quizOf(module, call);
      requireParticipant(call, module);
      const attempts = ownAttempts(quiz, module, call);
      // An open attempt, even an overdue one, is handed back before times, limits and password are
      // looked at, so people can go on with it. This also keeps a second open attempt from being
      // made.
      const current = attempts.find((attempt) => !isClosed(attempt));
      if (current) {
        return record({ attempt: current, quiz, module }, call);
      }
      requireOpen(call, { opens: quiz.timeopen, closes: quiz.timeclose });
      const [reason] = reasonsAgainst(quiz, attempts, call);
      if (reason) {
        refuse('attemptnotallowed', reason);
      }
      if (quiz.password && preflightdata['quizpassword'] !== quiz.password) {
        refuse('passworderror', {
          en: 'The password is wrong. Please ask your teacher.',
          id: 'Kata sandi salah. Silakan tanyakan kepada guru.',
        });
      }
      // Runs before anything is stored, so a rule that refuses leaves no attempt behind. A name
      // without an entry in the rules is passed over.
      quiz.otherRules?.forEach((rule) => rules[rule]?.(preflightdata, call));
      const { data, user, now } = call;
      const id = nextId(data.attempts);
      // Abandoned attempts count too, so the third try gets number 3 in any case. chosenFrom
      // starts from this number, which moves each new try one question further along a list of
      // chance questions.
      const attempt = begin(quiz, user.id, id, attempts.length + 1, now);
      data.attempts.push(attempt);
      return record({ attempt, quiz, module }, call);
    },

    mod_quiz_get_attempt_data: ({ attemptid, page }, call) => {
      const place = requireAttempt(attemptid, call);
      const { attempt, quiz } = place;
      requireUnfinished(attempt);
      // attempt.page is what mod_quiz_view_attempt noted last; fetching a page doesn't move it.
      // The request for all pages has to be exempt because -1 lies below every page number.
      if (quiz.isSequential && page !== PAGE_OF_ALL && page < attempt.page) {
        refuse('outofsequence', {
          en: 'In this quiz you can’t go back.',
          id: 'Di kuis ini Anda tidak bisa kembali.',
        });
      }
      const questions = shownQuestions(place, call, page);
      // With three pages, page 1 is followed by 2, and page 2 by -1.
      const isLast = page === PAGE_OF_ALL || page >= quiz.pages.length - 1;
      return {
        attempt: record(place, call),
        questions,
        nextpage: isLast ? -1 : page + 1,
        timenow: call.now,
      };
    },

    mod_quiz_get_attempt_summary: ({ attemptid }, call) => {
      const place = requireAttempt(attemptid, call);
      requireUnfinished(place.attempt);
      const questions = shownQuestions(place, call, PAGE_OF_ALL).map(
        ({ html: _, ...rest }) => rest,
      );
      return { attempt: record(place, call), questions, timenow: call.now };
    },

    mod_quiz_view_attempt: ({ attemptid, page }, call) => {
      requireAttempt(attemptid, call).attempt.page = page;
      return { status: true };
    },

    mod_quiz_view_attempt_summary: ({ attemptid }, call) => {
      requireAttempt(attemptid, call);
      return { status: true };
    },

    mod_quiz_save_attempt: ({ attemptid, data }, call) => {
      const place = requireAttempt(attemptid, call);
      requireUnfinished(place.attempt);
      requireTime(place);
      // A save keeps the answers but doesn't move the sequence counters, so the same page can be
      // saved repeatedly and then submitted with the numbers it was built with.
      takeAnswers(place, data, call, false);
      return { status: true };
    },

    mod_quiz_process_attempt: ({ attemptid, data, finishattempt, timeup }, call) => {
      const place = requireAttempt(attemptid, call);
      const { attempt, quiz, module } = place;
      requireUnfinished(attempt);
      // requireAttempt may just have turned the attempt overdue. Then new answers are refused, but
      // a request without any can still submit what was saved before.
      if (attempt.state === 'inprogress') {
        takeAnswers(place, data, call, true);
      } else if (Object.keys(data).length) {
        requireTime(place);
      }
      // When the time runs out, a quiz with a grace period only marks the attempt as overdue and
      // leaves the submission to the person. Without one, the attempt is finished at once.
      const hasGrace = timeup && quiz.graceperiod;
      if (finishattempt || (timeup && !hasGrace)) {
        // The state has to change before close, which counts only finished attempts and would
        // otherwise leave this one out of the grade.
        finish(attempt, call.now);
        close(place, call);
        meetCondition(call, module, 'submit');
        tellSubmitted(place, call);
      } else if (hasGrace) {
        attempt.state = 'overdue';
      }
      return { state: attempt.state };
    },

    mod_quiz_get_attempt_review: ({ attemptid, page }, call) => {
      const place = requireAttempt(attemptid, call, true);
      const attempt = record(place, call);
      if (!attempt.canreview) {
        refuse('noreview', attempt.cannotreviewmessage);
      }
      const { quiz } = place;
      const remark = remarkOn(quiz, shareOf(quiz, place.attempt), call);
      const title = call.say({ en: 'Feedback', id: 'Umpan balik' });
      return {
        attempt,
        additionaldata: remark ? [{ id: 'feedback', title, content: remark }] : [],
        questions: shownQuestions(place, call, page),
      };
    },

    mod_quiz_view_attempt_review: ({ attemptid }, call) => {
      requireAttempt(attemptid, call, true);
      return { status: true };
    },
  },

  files: {
    /** What people have added to their answers. */
    mod_quiz: ({ itemid, path, user }, { site }) =>
      user && draftFiles(site, user, itemid).find(({ filename }) => filename === path),
  },
});

const quizOf = ({ instance }: Module, { data }: Call<Data>): Quiz =>
  requireById(data.quizzes, instance);

/**
 * Lets the time take effect on each attempt first, so callers get current states. An attempt that
 * ran out while nobody was looking may be closed and graded here.
 */
function ownAttempts(quiz: Quiz, module: Module, call: Call<Data>): Attempt[] {
  const attempts = call.data.attempts.filter(
    (attempt) => attempt.quiz === quiz.id && attempt.userid === call.user.id,
  );
  attempts.forEach((attempt) => follow({ attempt, quiz, module }, call));

  return attempts;
}

/** An attempt of the caller's own, or one that a teacher looks at. */
function requireAttempt(id: number, call: Call<Data>, isReview = false): Place {
  // Teaching the course helps only where isReview is set. In the calls that answer or submit,
  // somebody else's attempt is refused even for a teacher.
  const attempt = requireById(call.data.attempts, id);
  const module = requireActivity(call, 'quiz', { instance: attempt.quiz });
  const mayReview = isReview && teaches(call.site, call.user, module.course);
  if (attempt.userid !== call.user.id && !mayReview) {
    refuse('nopermissions');
  }
  const place = { attempt, module, quiz: quizOf(module, call) };
  // Has to come before the caller reads the state, or an attempt past its end would still take
  // answers.
  follow(place, call);

  return place;
}

function follow(place: Place, call: Call<Data>): void {
  // True only in the call that closes the attempt, so the time leads to one grading and not to one
  // per call. Without a grace period, a start at 1000 and a limit of 600 put the end at 1600: a
  // call at 1615 still finds the attempt open, and one at 1620 closes it with 1600 as its finish.
  if (followTime(place.quiz, place.attempt, call.now)) {
    close(place, call);
  }
}

/** Grades what the person has done. */
const close = (place: Place, { site, data }: Call<Data>) =>
  putIntoGradebook(site, place, data.attempts);

function putIntoGradebook(
  site: DemoSite,
  { attempt: { userid: person }, quiz, module }: Place,
  attempts: Attempt[],
): void {
  // The best is worked out anew from all of the person's attempts, not compared with the old
  // grade, so repeating this gives the same result. Nothing is entered while no attempt has a
  // share.
  const own = attempts.filter((one) => one.quiz === quiz.id && one.userid === person);
  const best = bestShare(quiz, own);
  if (module.grading?.grade && best !== undefined) {
    setGrade(site, { cmid: module.id, person, grade: best * module.grading.grade });
  }
}

/** The person hears that everything has arrived, and the teachers that there is something to look at. */
function tellSubmitted({ attempt, module }: Place, { site, user }: Call<Data>): void {
  const { course, id, instance } = module;
  const name = typeof module.name === 'string' ? { en: module.name, id: module.name } : module.name;
  const news = { component: 'mod_quiz', courseid: course, customdata: { instance } };
  notify(site, {
    ...news,
    to: user.id,
    subject: { en: `Submitted: ${name.en}`, id: `Sudah dikirim: ${name.id}` },
    text: { en: '<p>Your answers have arrived.</p>', id: '<p>Jawaban Anda sudah diterima.</p>' },
    name: 'confirmation',
    url: `/mod/quiz/view.php?id=${id}`,
  });
  const teachers = coursesOf(site).enrolments.filter(
    ({ courseid, role }) => courseid === course && role === 'teacher',
  );
  for (const { userid: to } of teachers) {
    notify(site, {
      ...news,
      to,
      from: user.id,
      subject: {
        en: `${fullName(user)} has submitted: ${name.en}`,
        id: `${fullName(user)} mengirim: ${name.id}`,
      },
      text: { en: '<p>You can look at it now.</p>', id: '<p>Anda bisa melihatnya sekarang.</p>' },
      name: 'submission',
      url: `/mod/quiz/review.php?attempt=${attempt.id}&cmid=${id}&page=0`,
    });
  }
}

function requireUnfinished(attempt: Attempt): void {
  // An overdue attempt passes, because it can still be submitted. It is requireTime that keeps new
  // answers out of it.
  if (isClosed(attempt)) {
    refuse('attemptalreadyclosed', {
      en: 'This attempt is closed already. What the site had by then counts.',
      id: 'Percobaan ini sudah ditutup. Yang dihitung adalah jawaban yang sudah diterima situs.',
    });
  }
}

function requireTime({ attempt }: Place): void {
  if (attempt.state === 'overdue') {
    refuse('attemptoverdue', {
      en: 'The time is over. Only what you had answered by then can be submitted.',
      id: 'Waktu sudah habis. Hanya jawaban sebelum itu yang bisa dikirim.',
    });
  }
}

function takeAnswers(
  { attempt, quiz }: Place,
  data: AddonModQuizAnswers,
  call: Call<Data>,
  counts: boolean,
): void {
  // Only slots with fields in the data are touched, so one page can be sent without clearing the
  // others. For attempt 7 and slot 2, "q7:2_answer" becomes "answer".
  const taken = questionsOf(quiz, attempt)
    .map(({ slot }) => ({
      response: attempt.responses[slot],
      given: answersTo(data, attempt, slot),
    }))
    .filter(({ given }) => Object.keys(given).length);
  // All counters are compared before anything is written, so a refusal leaves no page half taken.
  // A page built at 1 is refused once another submission has moved that response to 2. A missing
  // counter becomes NaN and is refused as well.
  if (
    taken.some(({ response, given }) => Number(given['sequencecheck']) !== response.sequenceCheck)
  ) {
    refuse('submissionoutofsequencefriendlymessage', {
      en: 'You have answered this on another device meanwhile.',
      id: 'Anda sudah menjawab soal ini di perangkat lain.',
    });
  }
  for (const { response, given } of taken) {
    const { sequencecheck: _, check, redo, ...answers } = given;
    // Once judged, a response changes only through a redo, and answers sent along with it are
    // dropped. In a first attempt with three questions to choose from, redone moves the choice
    // from index 1 to 2 and then to 0. The counter grows so that a page with the old question is
    // refused.
    if (redo && quiz.canRedo && response.isJudged) {
      const redone = (response.redone ?? 0) + 1;
      Object.assign(response, { answers: {}, time: undefined, isJudged: false, redone });
      response.sequenceCheck++;
    } else if (!response.isJudged) {
      // Replaces the earlier answers as a whole, so a field that wasn't sent this time is gone.
      Object.assign(response, { answers, time: call.now });
      response.isJudged = !!check && quiz.behaviour === 'immediatefeedback';
      response.sequenceCheck += Number(counts);
    }
  }
}

function record({ attempt, quiz }: Place, call: Call<Data>): AddonModQuizAttempt {
  const { id, number, state, page, timestart, timefinish } = attempt;
  const sees = seesReview(quiz, attempt, call);
  const end = endOf(quiz, attempt);
  return {
    id,
    quiz: quiz.id,
    attempt: number,
    uniqueid: id,
    state,
    currentpage: page,
    timestart,
    timefinish,
    endtime: end,
    timecheckstate: end && quiz.graceperiod ? end + quiz.graceperiod : undefined,
    sumgrades: sees ? marksOfAttempt(quiz, attempt) : undefined,
    canreview: sees,
    cannotreviewmessage:
      isClosed(attempt) && !sees
        ? call.say(
            quiz.review === 'later'
              ? {
                  en: 'You can look at your answers once the quiz has closed.',
                  id: 'Jawaban bisa dilihat setelah kuis ditutup.',
                }
              : {
                  en: 'Your teacher keeps the answers of this quiz to themselves.',
                  id: 'Jawaban kuis ini tidak ditampilkan.',
                },
          )
        : undefined,
  };
}

function seesReview(quiz: Quiz, attempt: Attempt, call: Call<Data>): boolean {
  // A teacher sees a closed attempt whatever the quiz says about review.
  if (attempt.userid !== call.user.id) {
    return isClosed(attempt);
  }
  // With "later" but no closing time this stays false, because no moment reaches Infinity.
  const isOver = quiz.review !== 'later' || call.now >= (quiz.timeclose ?? Infinity);

  return isClosed(attempt) && quiz.review !== 'never' && isOver;
}

const shareOf = (quiz: Quiz, attempt: Attempt) => {
  // undefined is passed on, as it means that a person still has to judge, which is not the same as
  // 0. In a quiz without marks the division by 1 gives 0 instead of NaN.
  const marks = marksOfAttempt(quiz, attempt);

  return marks === undefined ? undefined : marks / (highestMarks(quiz) || 1);
};

function bestShare(quiz: Quiz, attempts: Attempt[]): number | undefined {
  // Abandoned attempts and those that wait for a teacher don't count. Shares of 0.4 and 0.75 give
  // 0.75. The length is checked because Math.max of nothing is -Infinity. With "never" there is no
  // share, and so putIntoGradebook enters nothing either.
  const shares = attempts
    .filter(({ state }) => state === 'finished')
    .map((attempt) => shareOf(quiz, attempt))
    .filter((share) => share !== undefined);

  return quiz.review !== 'never' && shares.length ? Math.max(...shares) : undefined;
}

function remarkOn({ remarks }: Quiz, share: number | undefined, call: Call<Data>) {
  // Takes the first that fits, so remarks have to run from the highest share down. With 0.8 before
  // 0, a share of 0.85 gets the first and 0.5 the second.
  const remark = share === undefined ? undefined : remarks?.find(({ from }) => share >= from);

  return remark && call.say(remark.text);
}

const rulesOf = (quiz: Quiz) => [
  ...(quiz.password ? ['password'] : []),
  ...(quiz.timelimit ? ['timelimit'] : []),
  ...(quiz.isOffline ? ['offlineattempts'] : []),
  ...(quiz.maxattempts ? ['numattempts'] : []),
  ...(quiz.timeopen || quiz.timeclose ? ['openclosedate'] : []),
  ...(quiz.otherRules ?? []),
];

function reasonsAgainst(quiz: Quiz, attempts: Attempt[], { now, say }: Call<Data>): string[] {
  const { timeopen = 0, timeclose = Infinity, maxattempts = Infinity } = quiz;
  // A refused start gives the first of these, so their order decides which one people read.
  // Abandoned attempts use up the limit as well.
  const reasons = [
    now < timeopen && { en: 'This quiz isn’t open yet.', id: 'Kuis ini belum dibuka.' },
    now >= timeclose && { en: 'This quiz has closed.', id: 'Kuis ini sudah ditutup.' },
    attempts.filter(isClosed).length >= maxattempts && {
      en: 'You have no attempts left.',
      id: 'Kesempatan Anda sudah habis.',
    },
  ];

  return reasons.filter((reason) => !!reason).map(say);
}

function shownQuestions(
  { attempt, quiz }: Place,
  call: Call<Data>,
  wantedPage: number,
): AddonModQuizSiteQuestion[] {
  return questionsOf(quiz, attempt)
    .filter(({ page }) => wantedPage === PAGE_OF_ALL || page === wantedPage)
    .map(({ question, slot, page, number }) => {
      const response = attempt.responses[slot];
      const isJudged = !!response.isJudged || isClosed(attempt);
      const files = filesOf(attempt, response.answers['attachments'], call);
      const lacksFiles =
        question.type === 'essay' && files.length < (question.requiredFiles ?? 0) && !isJudged;
      // An essay with its text saved but too few files is shown as invalid, which makes
      // questionMarkup ask for the files. Once it is judged, the state stays as it was.
      const own = stateOf(attempt, question, slot);
      const state = own === 'answersaved' && lacksFiles ? 'invalidanswer' : own;
      const shown = {
        question,
        prefix: prefixOf(attempt, slot),
        number,
        answers: response.answers,
        sequenceCheck: response.sequenceCheck,
        state,
        behaviour: quiz.behaviour,
        fraction: isJudged ? fractionOf(quiz, question, response.answers) : undefined,
        isJudged,
        hasCheck: quiz.behaviour === 'immediatefeedback' && !isJudged && canBeChecked(question),
        hasRedo: !!quiz.canRedo && !!response.isJudged && !isClosed(attempt),
        files,
        pictures: filesOf(attempt, response.answers['answer:itemid'], call),
      };
      const hasStatus = question.type !== 'description';
      return {
        slot,
        page,
        type: typeOf(question),
        html: questionMarkup(shown, call.say),
        questionnumber: number,
        status: hasStatus ? call.say(statusTexts[state]) : undefined,
        stateclass: state === 'todo' ? 'notyetanswered' : state,
        lastactiontime: response.time,
      };
    });
}

/**
 * These types get no button to check them, even in a quiz with immediate feedback.
 */
const canBeChecked = ({ type }: Question) => !['description', 'essay', 'drawing'].includes(type);

function filesOf({ userid }: Attempt, area: string | undefined, { site }: Call<Data>) {
  const itemid = Number(area);
  // The drafts are those of the attempt's owner, not of the caller, so a teacher in a review gets
  // the student's files.
  const user = site.person(userid)!;

  return draftFiles(site, user, itemid).map(({ filename: name }) => ({
    name,
    url: fileUrl(site, { contextid: 1, component: 'mod_quiz', area: 'answer', itemid, path: name }),
  }));
}

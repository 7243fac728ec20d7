/*
 * Turns stored workshops into the records that the app receives, cut down to what the caller may
 * see. workshopRecord builds the whole and asks canRead which submissions go in; submissionRecord
 * then picks the assessments and assessmentRecord the grades within them. What is visible depends
 * on the caller's rights, on whose work it is and on the phase. Grades are not stored in the
 * records but calculated from the answers each time, with overrides sent next to them.
 */
import type {
  AddonModWorkshopAssessmentRecord,
  AddonModWorkshopRecord,
  AddonModWorkshopSubmissionRecord,
} from '../../src/activities/workshop/workshop.contract.ts';
import { WORKSHOP_PHASES } from '../../src/activities/workshop/workshop.contract.ts';
import { attachmentRecords } from '../core/attachments.ts';
import { contextOf } from '../core/contexts.ts';
import { uploadLimit } from '../core/drafts.ts';
import { fullName, type Person } from '../core/people.ts';
import { personRecord } from '../core/person-records.ts';
import { pictureUrl } from '../core/pictures.ts';
import { markup } from '../courses/contents.ts';
import { coursesOf } from '../courses/data.ts';
import type { Call } from '../feature.ts';
import {
  type Assessment,
  type Place,
  rightsOf,
  studentsOf,
  type Submission,
  type WorkshopData,
} from './data.ts';
import { assessingGrade, gradeGiven, gradingGrade, submissionGrade } from './grades.ts';
import { planOf } from './plan.ts';

export function workshopRecord(place: Place, call: Call<WorkshopData>): AddonModWorkshopRecord {
  const { workshop, module, submissions } = place;
  const { say, user } = call;
  const { setup, closed } = WORKSHOP_PHASES;
  const access = rightsOf(call, place, user);
  // The default lets a workshop without instructions or conclusion pass through markup like any
  // other text.
  const text = (source: Parameters<typeof say>[0] = '') => markup(source, module.course, call);
  // During setup the form is held back from those who can't view all submissions, and they get an
  // empty list.
  const isReady = workshop.phase !== setup || access.canviewallsubmissions;

  // Two fields exist only for some callers: ownassessmentgrade once the workshop is closed, and
  // participants for those who view all submissions. Of an aspect, only the texts are translated;
  // its other fields go out unchanged.
  return {
    ...{ id: workshop.id, coursemodule: module.id, course: module.course },
    ...{ name: say(module.name), phase: workshop.phase, strategy: workshop.strategy },
    instructauthors: text(workshop.instructauthors),
    instructreviewers: text(workshop.instructreviewers),
    conclusion: text(workshop.conclusion),
    submissiontypetext: workshop.text,
    submissiontypefile: workshop.file,
    maxbytes: uploadLimit,
    nattachments: workshop.nattachments,
    submissionfiletypes: workshop.filetypes ?? '',
    overallfeedbackmode: workshop.feedback,
    overallfeedbackfiles: workshop.feedbackfiles ?? 0,
    overallfeedbackmaxbytes: uploadLimit,
    grade: workshop.grade,
    gradinggrade: workshop.gradinggrade,
    submissionend: Math.floor(workshop.submissionend ?? 0),
    assessmentend: Math.floor(workshop.assessmentend ?? 0),
    access,
    phases: planOf(place, call),
    form: isReady
      ? workshop.aspects.map(({ description, scale, grade0, grade1, levels, ...aspect }) => ({
          ...aspect,
          description: text(description),
          scale: scale && say(scale),
          grade0: grade0 && say(grade0),
          grade1: grade1 && say(grade1),
          levels: levels?.map(({ grade, definition }) => ({ grade, definition: say(definition) })),
        }))
      : [],
    submissions: submissions
      .filter((submission) => canRead(submission, place, call))
      .map((submission) => submissionRecord(submission, place, call)),
    ...(workshop.phase === closed && { ownassessmentgrade: assessingGrade(place, user.id) }),
    ...(access.canviewallsubmissions && { participants: participantsOf(place, call) }),
  };
}

/** People read their own, those that they assess, and in the end what is published. */
export function canRead(submission: Submission, place: Place, call: Call): boolean {
  const { workshop, assessments } = place;
  const { user } = call;
  const { assessment, closed } = WORKSHOP_PHASES;

  // Publishing has no effect until the workshop is closed. Reviewers can read what they were given
  // from the assessment phase on, including the phases after it, but not while submissions are
  // still being collected. The file area in index.ts relies on this rule too.
  return (
    submission.userid === user.id ||
    rightsOf(call, place, user).canviewallsubmissions ||
    (workshop.phase === closed && !!submission.published) ||
    (workshop.phase >= assessment &&
      assessments.some(
        ({ submissionid, userid }) => submissionid === submission.id && userid === user.id,
      ))
  );
}

/**
 * The itemid belongs to a submission in the area 'submission' and to an assessment in 'feedback';
 * the file handler in index.ts looks it up in the same way.
 */
const placeOfFiles = ({ module }: Place, area: string, itemid: number) => ({
  contextid: contextOf('module', module.id),
  component: 'mod_workshop',
  ...{ area, itemid },
});

/**
 * Expects that canRead has already let the submission through. It only decides which parts of it
 * are shown.
 */
function submissionRecord(
  submission: Submission,
  place: Place,
  call: Call<WorkshopData>,
): AddonModWorkshopSubmissionRecord {
  const { workshop, module, assessments } = place;
  const { site, user, say } = call;
  const { id, userid, gradeover } = submission;
  const { canviewallsubmissions: seesAll } = rightsOf(call, place, user);
  const isClosed = workshop.phase === WORKSHOP_PHASES.closed;
  const isOwn = userid === user.id;
  // Authors see their grade and the teacher's feedback only after closing, and a reviewer of the
  // submission doesn't see them at all.
  const seesGrade = seesAll || (isClosed && isOwn);
  const author = site.person(userid)!;

  // The calculated grade and gradeover are sent side by side, so an override doesn't hide the
  // average. Of the assessments, reviewers get their own in any phase, while the author gets those
  // of others only after closing and only if they are written.
  return {
    ...{ id, workshopid: workshop.id, authorid: userid, authorfullname: fullName(author) },
    authorpictureurl: pictureUrl(site, author),
    title: say(submission.title),
    content: markup(submission.content, module.course, call),
    attachmentfiles: attachmentRecords(
      site,
      placeOfFiles(place, 'submission', id),
      submission.files,
    ),
    timemodified: Math.floor(submission.modified),
    published: !!submission.published,
    ...(seesGrade && {
      ...{ grade: submissionGrade(place, submission), gradeover },
      gradeoverby: submission.gradeoverby,
    }),
    feedbackauthor: seesGrade ? say(submission.feedback ?? '') : '',
    timeevaluated: Math.floor(submission.evaluated?.modified ?? 0),
    assessments: assessments
      .filter(({ submissionid }) => submissionid === id)
      .filter((each) => seesAll || each.userid === user.id || (isOwn && isClosed && each.modified))
      .map((each) => assessmentRecord(each, place, call, seesAll || isClosed)),
  };
}

/**
 * The caller passes in whether grades are visible at all: for those who see all submissions, or
 * for everybody once the workshop is closed.
 */
function assessmentRecord(
  assessment: Assessment,
  place: Place,
  call: Call<WorkshopData>,
  seesGrades: boolean,
): AddonModWorkshopAssessmentRecord {
  const { site, say, user } = call;
  const { id, userid, weight, answers, gradinggradeover, gradinggradeoverby } = assessment;
  const reviewer = site.person(userid)!;
  // What a reviewer gets is nobody else's business.
  const seesOwn =
    seesGrades && (userid === user.id || rightsOf(call, place, user).canviewallsubmissions);

  // The grade given to the submission goes to whoever receives this record. The grade for
  // assessing, its override and the teacher's words to the reviewer need seesOwn, so an author who
  // reads the assessment after closing doesn't get them.
  return {
    ...{ id, reviewerid: userid, reviewerfullname: fullName(reviewer) },
    reviewerpictureurl: pictureUrl(site, reviewer),
    weight,
    timemodified: Math.floor(assessment.modified),
    current: answers,
    feedbackauthor: say(assessment.feedback),
    feedbackattachmentfiles: attachmentRecords(
      site,
      placeOfFiles(place, 'feedback', id),
      assessment.files,
    ),
    grade: gradeGiven(place, assessment),
    ...(seesOwn && {
      gradinggrade: gradingGrade(place, assessment),
      ...{ gradinggradeover, gradinggradeoverby },
    }),
    feedbackreviewer: seesOwn ? say(assessment.feedbackreviewer ?? '') : '',
    timeevaluated: Math.floor(assessment.evaluated?.modified ?? 0),
  };
}

/**
 * One row for each student, and also for others who have a submission or an assessment here.
 */
function participantsOf(place: Place, call: Call<WorkshopData>) {
  const { submissions, assessments } = place;
  const { groups } = coursesOf(call.site);
  // Returning an empty list from flatMap drops ids that the site has no person for.
  const inWorkshop = [...submissions, ...assessments].flatMap(
    ({ userid }) => call.site.person(userid) ?? [],
  );
  // The Set compares objects, not ids. People appear once only as long as studentsOf and
  // site.person give the same object for the same person.
  const people = new Set<Person>([...studentsOf(call, place), ...inWorkshop]);

  return [...people].map((person) => {
    const submission = submissions.find(({ userid }) => userid === person.id);
    const own = assessments.filter(({ userid }) => userid === person.id);

    // A submissionid of 0 stands for no submission, and grade is then undefined. Otherwise an
    // override wins over the average, just as in putIntoGradebook. Somebody with 3 assessments of
    // which 2 are written has allocated 3 and assessed 2.
    return {
      ...personRecord(call.site, person),
      groups: groups.filter(({ members }) => members.includes(person.id)).map(({ id }) => id),
      submissionid: submission?.id ?? 0,
      allocated: own.length,
      assessed: own.filter(({ modified }) => modified).length,
      grade: submission && (submission.gradeover ?? submissionGrade(place, submission)),
      gradinggrade: assessingGrade(place, person.id),
    };
  });
}

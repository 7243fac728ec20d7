/*
 * Serves the workshop activity on a demo site: it fills the site with workshops and the work of
 * classmates, answers the calls that read and change them, hands out attached files and reports
 * news. The handlers look up a place first, which is the workshop with its module, submissions and
 * assessments, and then check rights and input before they change a record. Records are changed in
 * place in the feature's data, so the order of checking first and writing last is what keeps a
 * refused call from leaving half a change. Evaluations end by writing the gradebook again, because
 * one changed weight or grade can move the averages of several people.
 */
import { WORKSHOP_PHASES } from '../../src/activities/workshop/workshop.contract.ts';
import type { SiteParams } from '../../src/services/sites/protocol.contract.ts';
import { takeDrafts } from '../core/attachments.ts';
import { signedIn } from '../core/pages.ts';
import { refuse } from '../core/refusal.ts';
import { onEarlierDay } from '../core/school-time.ts';
import type { DemoSite } from '../core/site.ts';
import { newVersion, requireNewest } from '../core/versions.ts';
import { deleteRecords, nextId } from '../core/written-items.ts';
import { otherUpdates } from '../course-updates/index.ts';
import { meetCondition, noteView } from '../courses/activities.ts';
import { addModules, coursesOf } from '../courses/data.ts';
import { itemFiles, newsOf } from '../courses/items.ts';
import { type Call, feature } from '../feature.ts';
import { allocate, assess, submit } from './classmates.ts';
import {
  type Place,
  placeOf,
  requireAssessment,
  requireSubmission,
  requireWorkshop,
  rightsOf,
  type Workshop,
  type WorkshopData,
} from './data.ts';
import { putIntoGradebook } from './grades.ts';
import { phasePage } from './phase-page.ts';
import { canRead, workshopRecord } from './records.ts';
import { modules, oddSection, seedPeople, seedWorkshops } from './seed.ts';

const workshops = feature({
  name: 'workshops',

  // The clone keeps later changes to these workshops away from whatever seedWorkshops returned.
  // seedWork returns nothing and fills the same data object that is returned here.
  seed: (site): WorkshopData => {
    addModules(site, modules, oddSection);
    const workshopsNow = structuredClone(seedWorkshops(site.now));
    const data: WorkshopData = { workshops: workshopsNow, submissions: [], assessments: [] };
    modules.forEach((module) => seedWork(site, data, module));

    return data;
  },

  functions: {
    mod_workshop_get_workshop: ({ cmid }, call) =>
      workshopRecord(requireWorkshop(call, { cmid }), call),

    mod_workshop_view_workshop: ({ workshopid }, call) =>
      noteView(call, requireWorkshop(call, { instance: workshopid }).module),

    // Viewing a submission goes by the same canRead rule as the list in workshopRecord and the
    // file area below.
    mod_workshop_view_submission: ({ submissionid }, call) => {
      const { submission, ...place } = requireSubmission(submissionid, call);

      return canRead(submission, place, call) ? { status: true } : refuse('nopermissions');
    },

    mod_workshop_add_submission: ({ workshopid, ...written }, call) => {
      const place = requireWorkshop(call, { instance: workshopid });
      const { user, now, data } = call;
      requireOpenSubmissions(place, call);
      // Each person has at most one submission per workshop. The gradebook, the plan and the
      // participant list look for a single one by userid, so a second would be ignored there.
      if (place.submissions.some(({ userid }) => userid === user.id)) {
        refuse('submissionexists', {
          en: 'You have handed in something already. Please change that.',
          id: 'Anda sudah mengumpulkan karya. Silakan ubah karya itu.',
        });
      }
      // There is no former version and there are no former files, hence undefined and the empty
      // list. contentOf can refuse, so it has to run before the push.
      const submission = {
        ...{ id: nextId(data.submissions), workshopid, userid: user.id },
        ...newVersion(now, undefined, written),
        ...contentOf(written, place, call, []),
      };
      data.submissions.push(submission);
      meetCondition(call, place.module, 'submit');

      return { submissionid: submission.id };
    },

    mod_workshop_update_submission: ({ submissionid, ...written }, call) => {
      const { submission, ...place } = requireSubmission(submissionid, call);
      requireOwn(submission, call);
      requireOpenSubmissions(place, call);
      // Compares the version that the caller started from with the stored one before anything is
      // overwritten.
      requireNewest(submission, written);
      // contentOf is evaluated before Object.assign writes, so refused content leaves the
      // submission as it was. The former files go in because they stay when no attachmentsid is
      // sent.
      Object.assign(submission, contentOf(written, place, call, submission.files), {
        ...newVersion(call.now, submission, written),
      });

      return { submissionid };
    },

    mod_workshop_delete_submission: ({ submissionid }, call) => {
      const { submission, ...place } = requireSubmission(submissionid, call);
      const { data } = call;
      requireOwn(submission, call);
      requireOpenSubmissions(place, call);
      deleteRecords(data.submissions, (other) => other === submission);
      // Assessments point to their submission by id. If they stayed, they would still count
      // towards what their reviewers get in assessingGrade.
      deleteRecords(data.assessments, (other) => other.submissionid === submissionid);
      // The false takes back the 'submit' condition that handing in had met.
      meetCondition(call, place.module, 'submit', false);

      return { status: true };
    },

    mod_workshop_update_assessment: ({ assessmentid, ...written }, call) => {
      const { assessment, ...place } = requireAssessment(assessmentid, call);
      const { workshop } = place;
      const rights = rightsOf(call, place, call.user);
      // Being allowed to assess is not enough: the assessment must also be the caller's own, even
      // for somebody who may see all.
      requireOwn(assessment, call);
      if (!rights.assessingallowed) {
        refuse('assessingclosed', {
          en: 'Assessing has ended.',
          id: 'Masa penilaian sudah berakhir.',
        });
      }
      requireNewest(assessment, written);
      requireAnswers(workshop, written);
      const { answers, feedbackauthor, attachmentsid, weight } = written;
      // The new values are complete before the first one is assigned, so a refused weight changes
      // nothing. Files are replaced only if attachmentsid was sent, and a weight from somebody
      // without canallocate is ignored rather than refused. Where the workshop takes no feedback,
      // an empty text is stored.
      Object.assign(assessment, {
        answers,
        feedback: workshop.feedback ? feedbackauthor : '',
        ...(attachmentsid !== undefined && {
          files: takeDrafts(call, attachmentsid, workshop.feedbackfiles ?? 0),
        }),
        ...(rights.canallocate && weight !== undefined && { weight: requireWeight(weight) }),
        ...newVersion(call.now, assessment, written),
      });

      return { status: true };
    },

    mod_workshop_evaluate_assessment: ({ assessmentid, ...decided }, call) => {
      const { assessment, ...place } = requireAssessment(assessmentid, call);
      const { canallocate, canoverridegrades } = rightsOf(call, place, call.user);
      // Either right opens the call; which fields then change depends on the right that goes with
      // each.
      if (!canallocate && !canoverridegrades) {
        refuse('nopermissions');
      }
      // The evaluation has a version of its own, apart from that of the assessment, so a
      // reviewer's edit doesn't make a teacher's evaluation outdated.
      requireNewest(assessment.evaluated, decided);
      // A missing grade leaves the override alone, while null clears it: requireGrade turns null
      // into undefined, and assessingGrade then falls back to the calculated grade.
      const { weight, gradinggradeover: grade, feedbackreviewer } = decided;
      // What somebody may not set stays as it is.
      Object.assign(assessment, {
        ...(canallocate && weight !== undefined && { weight: requireWeight(weight) }),
        ...(canoverridegrades &&
          grade !== undefined && {
            gradinggradeover: requireGrade(grade, place.workshop.gradinggrade),
            gradinggradeoverby: call.user.id,
          }),
        ...(canoverridegrades && feedbackreviewer !== undefined && { feedbackreviewer }),
        evaluated: newVersion(call.now, assessment.evaluated, decided),
      });
      // Has to follow the assignment, since the averages read the new weight and override. With
      // grades of 60 and 80 at weight 1 a submission gets 70; raising the second weight to 3 makes
      // it (60 + 240) / 4 = 75, which also shifts how near each reviewer is to the average.
      putIntoGradebook(call.site, place);

      return { status: true };
    },

    mod_workshop_evaluate_submission: ({ submissionid, ...decided }, call) => {
      const { submission, ...place } = requireSubmission(submissionid, call);
      const { canoverridegrades, canpublishsubmissions } = rightsOf(call, place, call.user);
      if (!canoverridegrades && !canpublishsubmissions) {
        refuse('nopermissions');
      }
      // As with assessments, the version checked is that of the evaluation, not that of the
      // author's text.
      requireNewest(submission.evaluated, decided);
      const { gradeover: grade, feedbackauthor, published } = decided;
      // Grade and feedback need canoverridegrades, publishing needs canpublishsubmissions. A grade
      // of null removes the override, so that the average of the assessments counts again.
      Object.assign(submission, {
        ...(canoverridegrades &&
          grade !== undefined && {
            gradeover: requireGrade(grade, place.workshop.grade),
            gradeoverby: call.user.id,
          }),
        ...(canoverridegrades && feedbackauthor !== undefined && { feedback: feedbackauthor }),
        ...(canpublishsubmissions && published !== undefined && { published }),
        evaluated: newVersion(call.now, submission.evaluated, decided),
      });
      putIntoGradebook(call.site, place);

      return { status: true };
    },
  },

  files: {
    mod_workshop: itemFiles(({ area, itemid }, call) => {
      // In the feedback area itemid is the id of an assessment, in any other that of a submission.
      // This must match the ids that placeOfFiles in records.ts puts into the file records.
      const assessment = area === 'feedback' ? requireAssessment(itemid, call) : undefined;
      const found = assessment ?? requireSubmission(itemid, call);
      // Feedback files come from the assessment, but the right to read them is still decided by
      // the submission it belongs to. Without that right files is undefined.
      const { files } = assessment?.assessment ?? found.submission;

      return {
        module: found.module,
        files: canRead(found.submission, found, call) ? files : undefined,
      };
    }),
  },

  pages: { '/mod/workshop/switchphase.php': signedIn(phasePage) },
});

export default workshops;

// Registered when the module loads. The place is built from the data alone, without a user, so the
// work of all people counts as news.
otherUpdates['workshop'] = (module, { site }) => {
  const { submissions, assessments } = placeOf({ data: workshops.of(site) }, module);

  return newsOf('submissions', [...submissions, ...assessments]);
};

/**
 * Plays through a workshop up to its present phase: submissions, allocation, assessments, then
 * publishing and grades. Each step works on what the one before it has stored, so the order
 * matters.
 */
function seedWork(site: DemoSite, data: WorkshopData, module: (typeof modules)[0]): void {
  const { now } = site;
  const { submitted = [], idle = [] } = seedPeople[module.instance] ?? {};
  // The classmates' work is dated two days back. This call has only data and now, so the met
  // condition is pushed by hand below.
  const call = { data, now: onEarlierDay(now, 2) };
  for (const userid of submitted) {
    submit(call, module.instance, userid);
    coursesOf(site).met.push({ cmid: module.id, userid, rule: 'submit', time: call.now });
  }
  const { workshop } = placeOf(call, module);
  // Phases are compared as numbers that grow with the course of the workshop. Before the
  // assessment phase there is nothing to allocate.
  if (workshop.phase < WORKSHOP_PHASES.assessment) {
    return;
  }
  allocate(call, placeOf(call, module));
  // Looked up after allocate, so that the assessments it has just made are in the place.
  const place = placeOf(call, module);
  place.assessments
    .filter(({ userid }) => !idle.includes(userid))
    .forEach((assessment) => assess(call, place, assessment));
  // Those who are idle have at least begun.
  idle.slice(0, 1).forEach((userid) => {
    // Only the first idle person is taken, only in instance 1, and only with the first of their
    // assessments; anything else allocated to idle people stays unwritten.
    const first = place.assessments.find((assessment) => assessment.userid === userid);
    if (first && module.instance === 1) {
      assess(call, place, first);
    }
  });
  if (workshop.phase === WORKSHOP_PHASES.closed) {
    // Publishes the second to the fourth submission, or fewer if there are not as many.
    place.submissions.slice(1, 4).forEach((submission) => (submission.published = true));
    putIntoGradebook(site, place);
  }
}

/**
 * Works for submissions and assessments alike, as both carry the userid of whoever wrote them.
 */
function requireOwn({ userid }: { userid: number }, { user }: Call): void {
  if (userid !== user.id) {
    refuse('nopermissions');
  }
}

/**
 * Shared by adding, changing and deleting, so all three end at the same moment.
 */
function requireOpenSubmissions(place: Place, call: Call): void {
  if (!rightsOf(call, place, call.user).modifyingsubmissionallowed) {
    refuse('submissionsclosed', {
      en: 'Submissions have ended.',
      id: 'Masa pengumpulan sudah berakhir.',
    });
  }
}

/** What somebody hands in, as far as the workshop takes it. */
function contentOf(
  {
    title,
    content,
    attachmentsid,
  }: Omit<SiteParams<'mod_workshop_update_submission'>, 'submissionid'>,
  { workshop }: Place,
  call: Call,
  formerFiles: Place['submissions'][0]['files'],
) {
  // For text and file, 0 means that the workshop doesn't take it and 2 that it is required; a
  // value between them leaves it optional.
  const { text, file, nattachments } = workshop;
  const files =
    file && attachmentsid !== undefined
      ? takeDrafts(call, attachmentsid, nattachments)
      : formerFiles;
  // Content of nothing but spaces counts as missing. Even if both kinds are optional, a title
  // alone is refused: there must be some text or at least one file.
  const isTextMissing = text === 2 && !content.trim();
  const isFileMissing = file === 2 && !files.length;
  if (!title.trim() || isTextMissing || isFileMissing || !(content.trim() || files.length)) {
    refuse('invalidparameter');
  }

  return { title, content: text ? content : '', files };
}

/**
 * Checks that each aspect of the form has a valid answer. Aspects are the starting point, so
 * answers to unknown aspects are not looked at.
 */
function requireAnswers(
  { aspects, strategy, feedback }: Workshop,
  {
    answers,
    feedbackauthor,
  }: Pick<SiteParams<'mod_workshop_update_assessment'>, 'answers' | 'feedbackauthor'>,
): void {
  const isAnswered = aspects.every(({ id, grade, scale, levels }) => {
    const answer = answers.find(({ aspectid }) => aspectid === id);
    const words = scale
      ? (typeof scale === 'string' ? scale : scale.en).split(',').length
      : undefined;
    // The range depends on the strategy. A scale of "Poor,Fair,Good" has 3 words and allows 1 to
    // 3, while an aspect with 10 points and no scale allows 0 to 10. A rubric takes only grades
    // that one of its levels has.
    const allowed = {
      accumulative: (given: number) => given >= (words ? 1 : 0) && given <= (words ?? grade ?? 0),
      numerrors: (given: number) => given === 0 || given === 1,
      rubric: (given: number) => !!levels?.some((level) => level.grade === given),
    }[strategy];

    // A strategy without an entry above has no grades, so a comment that isn't blank is needed
    // instead.
    return allowed
      ? typeof answer?.grade === 'number' && allowed(answer.grade)
      : !!answer?.comment.trim();
  });
  if (!isAnswered || (feedback === 2 && !feedbackauthor.trim())) {
    refuse('invalidparameter');
  }
}

/**
 * Whole numbers from 0 to 16. With 0 the assessment stays, but submissionGrade leaves it out of
 * the average.
 */
const requireWeight = (weight: number) =>
  Number.isInteger(weight) && weight >= 0 && weight <= 16 ? weight : refuse('invalidparameter');

/**
 * Null passes as undefined, meaning no override. With a highest grade of 20, both 0 and 20 are
 * accepted and 20.5 is refused; NaN fails both comparisons and is refused too.
 */
const requireGrade = (grade: number | null, highest: number) =>
  grade === null
    ? undefined
    : grade >= 0 && grade <= highest
      ? grade
      : refuse('invalidgrade', {
          en: `Please choose a grade from 0 to ${highest}.`,
          id: `Pilih nilai dari 0 sampai ${highest}.`,
        });

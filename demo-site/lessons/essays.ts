/*
 * Lets teachers give points to essay answers, either through a web service call or on a page in
 * the browser. Both ways end in gradeEssay, which writes the score into the stored step, works out
 * the grade again and notifies the learner. The page collects the unjudged essays of finished
 * retakes, grades those that came with points and shows a form for the rest.
 */
import { findPage } from '../../src/activities/lesson/lesson-rules.contract.ts';
import type { SiteParams } from '../../src/services/sites/protocol.contract.ts';
import { html } from '../core/html.ts';
import type { Page, Visit } from '../core/pages.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import { requireTeacher } from '../courses/activities.ts';
import type { Module } from '../courses/seed.ts';
import type { Call } from '../feature.ts';
import { notify, plainText } from '../notifications/data.ts';
import { field, form } from '../sign-in-pages/index.ts';
import { putIntoGradebook, requireLesson, type Data } from './places.ts';

/** Gives points to what somebody has written, and tells them. */
export function gradeEssay(
  { lessonid, userid, lessonattempt, pageid, score }: SiteParams<'mod_lesson_grade_essay'>,
  call: Call<Data>,
): { status: boolean } {
  // The retakes in this place belong to the caller, who is the teacher, so the learner's retake is
  // looked up in call.data instead.
  const { module, rules } = requireLesson(call, { instance: lessonid });
  requireTeacher(call, module);
  const retake = call.data.retakes.find(
    ({ lesson, userid: owner, number }) =>
      lesson === lessonid && owner === userid && number === lessonattempt,
  );
  // A page can be answered more than once in a retake; the last answer is the one that gets the
  // points.
  const essay = retake?.steps.filter((step) => step.pageid === pageid).at(-1);
  const page = findPage(rules, pageid);
  if (!retake || !essay || page?.type !== 'essay') {
    refuse('invalidrecord');
  }
  // The condition is negated so that NaN is refused as well. With a maximum of 3, both 0 and 3
  // pass, while -1 and 4 don't.
  if (!(score >= 0 && score <= page.answers[0].score)) {
    refuse('invalidparameter');
  }
  essay.score = score;
  // Has to follow the new score, because the grade is worked out from the stored steps.
  putIntoGradebook(call.site, retake, call.data);
  tellGraded(module, userid, call);
  return { status: true };
}

/** Where teachers judge the texts of a lesson, in a browser. */
export function essayPage(visit: Visit<Data> & Call<Data>): Page {
  const { data, site, say } = visit;
  const { module, lesson, rules } = requireLesson(visit, { cmid: Number(visit.query.get('id')) });
  requireTeacher(visit, module);
  // Retakes that are still open are left out. For each essay page only the last step counts, and
  // pages without a step or with a score drop out.
  const waiting = data.retakes
    .filter((retake) => retake.lesson === lesson.id && retake.endtime !== undefined)
    .flatMap(({ userid, number, steps }) =>
      rules.pages
        .filter(({ type }) => type === 'essay')
        .map((page) => ({ page, step: steps.findLast(({ pageid }) => pageid === page.id) }))
        .filter(({ step }) => step && step.score === undefined)
        .map(({ page, step }) => ({ userid, number, page, text: step!.given.text ?? '' })),
    );
  // Names a form field after learner, retake and page, such as 4-0-2060, so that the same name
  // finds the points again when the form comes back.
  const nameOf = ({ userid, number, page }: (typeof waiting)[0]) =>
    `${userid}-${number}-${page.id}`;
  const judged = waiting.filter((essay) => field(visit, nameOf(essay)) !== '');
  for (const essay of judged) {
    const { userid, number: lessonattempt, page } = essay;
    const score = Number(field(visit, nameOf(essay)));
    // Goes through the same checks as the web service. A refused score ends the loop there.
    gradeEssay({ lessonid: lesson.id, userid, lessonattempt, pageid: page.id, score }, visit);
  }

  const fields = waiting
    .filter((essay) => !judged.includes(essay))
    .map(
      (essay) =>
        html`<h2>${fullName(site.person(essay.userid)!)}: ${essay.page.title}</h2>
          <blockquote>${plainText(essay.text)}</blockquote>
          <label
            >${say({ en: 'Points', id: 'Poin' })} (0–${essay.page.answers[0].score})
            <input
              name="${nameOf(essay)}"
              type="number"
              min="0"
              max="${essay.page.answers[0].score}"
          /></label>`,
    );
  const done = html`<p>
    ${say({ en: 'All texts are judged.', id: 'Semua tulisan sudah dinilai.' })}
  </p>`;

  return { title: module.name, body: fields.length ? form(visit, fields) : done };
}

function tellGraded(module: Module, to: number, { site, user }: Call<Data>): void {
  // The message carries both languages, so a name that is a plain string is used for each.
  const name = typeof module.name === 'string' ? { en: module.name, id: module.name } : module.name;
  notify(site, {
    to,
    from: user.id,
    subject: { en: `Your text was read: ${name.en}`, id: `Tulisan Anda sudah dinilai: ${name.id}` },
    text: {
      en: '<p>Look at your grades to see what it was worth.</p>',
      id: '<p>Lihat nilainya di daftar nilai Anda.</p>',
    },
    component: 'mod_lesson',
    name: 'graded_essay',
    url: `/mod/lesson/view.php?id=${module.id}`,
    courseid: module.course,
    customdata: { cmid: module.id, instance: module.instance },
  });
}

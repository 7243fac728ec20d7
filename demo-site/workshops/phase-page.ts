/*
 * Builds the browser page on which a teacher switches the phase of a workshop and lets the
 * classmates hand in or assess. A posted button is carried out first, then the workshop is looked
 * up again and shown with its counts and the next buttons. The form posts back to the same
 * address.
 */
import { html } from '../core/html.ts';
import type { Page, Visit } from '../core/pages.ts';
import { requireTeacher } from '../courses/activities.ts';
import type { Call } from '../feature.ts';
import { field } from '../sign-in-pages/index.ts';
import { letOthersAssess, letOthersSubmit, startPhase } from './classmates.ts';
import { requireWorkshop, type WorkshopData } from './data.ts';
import { putIntoGradebook } from './grades.ts';
import { phaseNames } from './plan.ts';

/** Where teachers move a workshop on in a browser. Visitors can let the other students work here. */
export function phasePage(visit: Visit<WorkshopData> & Call<WorkshopData>): Page {
  const { site, query, address, say } = visit;
  let place = requireWorkshop(visit, { cmid: Number(query.get('id')) });
  // Comes before any posted field is acted on, so nobody else can trigger a change.
  requireTeacher(visit, place.module);
  const wanted = Number(field(visit, 'phase'));
  // A missing or unknown phase is no key of phaseNames and changes nothing.
  if (wanted in phaseNames) {
    place = startPhase(visit, place, wanted);
    // Entering the closed phase fills in the grades; moving to another one sets them to null
    // again.
    putIntoGradebook(site, place);
  }
  // A link from the plan names a phase, and then only that button is offered. After a switch, or
  // without a phase in the address, the filter compares code with itself and lets the others
  // through.
  const asked = wanted ? '' : query.get('phase');
  const others = field(visit, 'others');
  if (others === 'submit') {
    letOthersSubmit(visit, place);
  } else if (others === 'assess') {
    letOthersAssess(visit, place);
  }
  // Looked up afresh so that the counts include what the classmates have just done.
  const { workshop, module, submissions, assessments } = requireWorkshop(visit, {
    cmid: place.module.id,
  });
  const written = assessments.filter(({ modified }) => modified).length;
  const button = (name: string, value: string | number, text: { en: string; id: string }) =>
    html`<p><button name="${name}" value="${value}">${say(text)}</button></p>`;

  return {
    title: module.name,
    body: html`<p>
        ${say({ en: 'Phase', id: 'Tahap' })}: <strong>${say(phaseNames[workshop.phase])}</strong>.
        ${submissions.length} ${say({ en: 'submissions', id: 'karya' })}, ${written} /
        ${assessments.length} ${say({ en: 'assessments', id: 'penilaian' })}.
      </p>
      <form method="post" action="${site.url}${address}">
        ${Object.entries(phaseNames)
          .filter(([code]) => Number(code) !== workshop.phase && code === (asked || code))
          .map(([code, name]) =>
            button('phase', code, {
              en: `Switch to: ${say(name)}`,
              id: `Pindah ke: ${say(name)}`,
            }),
          )}
        <h2>${say({ en: 'The others', id: 'Siswa lain' })}</h2>
        ${button('others', 'submit', {
          en: 'Let some hand in their work',
          id: 'Biarkan beberapa mengumpulkan karya',
        })}
        ${button('others', 'assess', {
          en: 'Let them assess',
          id: 'Biarkan mereka menilai',
        })}
      </form>`,
  };
}

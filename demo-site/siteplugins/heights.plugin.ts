/*
 * Lets people hand in a plant's heights over three weeks as part of an assignment. The entry in
 * `ownKinds` gives the blank value and checks what arrives, and the markup edits or shows a value
 * of the same shape. The seed puts an assignment into the garden course that asks for this part
 * and a text, and has the checklist as feedback.
 */
import assigns from '../assigns/index.ts';
import { ownKinds } from '../assigns/plugins.ts';
import { text, usualRules } from '../assigns/seed.ts';
import { refuse } from '../core/refusal.ts';
import { addModule } from '../courses/data.ts';
import { GARDEN, gardenOf, gardenSections } from './courses.ts';
import { plugin } from './plugin.ts';

/**
 * `null` stands for a week without a measurement. Both ends count, so 0 and 300 pass, while 300.5,
 * the text '12' and `undefined` fail. So does NaN, as each comparison with it is false.
 */
const isHeight = (height: unknown) =>
  height === null || (typeof height === 'number' && height >= 0 && height <= 300);

// The number of weeks is fixed in three places that must change together: this blank value, the
// check of the length in `take`, and the list of indexes in the markup.
ownKinds['heights'] = {
  blank: { plant: '', weeks: [null, null, null] },
  // `every` is true for an empty list, so the length needs its own check. One bad height refuses
  // the whole value.
  take: ({ plant, weeks }) =>
    typeof plant === 'string' && Array.isArray(weeks) && weeks.length === 3 && weeks.every(isHeight)
      ? { plant, weeks }
      : refuse('invalidheight', {
          en: 'A height is a number from 0 to 300.',
          id: 'Tinggi berupa angka dari 0 sampai 300.',
        }),
};

/**
 * A part of what people hand in. Its markup sees `assign`, `plugin`, and its data as `value`; with `edit`, it changes that.
 * The app keeps drafts of it, also offline, and sends it with the rest. Empty texts and `null` count as nothing given.
 */
export default plugin({
  component: 'assignsubmission_heights',
  handlers: { submission: { delegate: 'AddonModAssignSubmissionDelegate', method: 'view' } },
  texts: {
    pluginname: { en: 'Heights', id: 'Tinggi tanaman' },
    plant: { en: 'Plant', id: 'Tanaman' },
    week: { en: 'Week {{number}}', id: 'Minggu {{number}}' },
  },
  styles: `
    .assignsubmission_heights .fields { display: grid; gap: var(--space-3);
      grid-template-columns: repeat(auto-fit, minmax(max(5.5rem, 30%), 1fr)) }
    .assignsubmission_heights .fields > :first-child { grid-column: 1 / -1 }
    .assignsubmission_heights p { margin: 0 }`,

  seed: (site) => {
    gardenOf(site);
    addModule(site, {
      id: 1090,
      instance: 90,
      course: GARDEN,
      section: gardenSections.learning,
      modname: 'assign',
      name: { en: 'Three weeks of growth', id: 'Tiga minggu pertumbuhan' },
      description: {
        en: '<p>Measure one plant each Friday, in centimetres, and say what you noticed.</p>',
        id: '<p>Ukur satu tanaman setiap Jumat, dalam sentimeter, dan ceritakan yang Anda amati.</p>',
      },
      grading: { grade: 10 },
    });
    // `id` is the `instance` of the module above, which ties the two together. What follows the
    // spread wins over the usual rules.
    assigns.of(site).assigns.push({
      ...usualRules(),
      id: 90,
      kinds: [{ type: 'heights', name: { en: 'Heights', id: 'Tinggi tanaman' } }, text],
      feedbackKinds: [{ type: 'checklist', name: { en: 'Checklist', id: 'Daftar periksa' } }],
    });

    return {};
  },

  methods: {
    // Weeks count from 0 in the data and from 1 on the page. A height of 0 shows as '0 cm', since
    // just `null` becomes a dash.
    view: () => ({
      html: `
        @if (edit) {
          <div class="fields">
            <ion-input fill="outline" labelPlacement="stacked" [(ngModel)]="value.plant"
              [label]="'plugin.assignsubmission_heights.plant' | translate" />
            @for (week of [0, 1, 2]; track week) {
              <ion-input type="number" fill="outline" labelPlacement="stacked" [(ngModel)]="value.weeks[week]"
                [label]="'plugin.assignsubmission_heights.week' | translate: { number: week + 1 }" />
            }
          </div>
        } @else {
          <p><strong>{{ value.plant }}</strong></p>
          @for (height of value.weeks; track $index) {
            <p>
              {{ 'plugin.assignsubmission_heights.week' | translate: { number: $index + 1 } }}:
              {{ height === null ? '–' : height + ' cm' }}
            </p>
          }
        }`,
    }),
  },
});

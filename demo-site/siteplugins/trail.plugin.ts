/*
 * Seeds a course about trees with three stops and supplies the format that shows it one stop at a
 * time. `stops` feeds both: the seed makes a section and a page from each entry, and `view` sends
 * the walking times. The markup takes a section, its time and its number from the same index, so
 * the entries have to stay in the order of the sections.
 */
import type { Text } from '../core/text.ts';
import { addModule, requireCourse } from '../courses/data.ts';
import { addCourse } from './courses.ts';
import { plugin } from './plugin.ts';

const TRAIL = 34;

const stops: { name: Text; walk: number; page: Text; text: Text }[] = [
  {
    name: { en: 'At the gate', id: 'Di gerbang' },
    walk: 0,
    page: { en: 'The flame tree', id: 'Pohon flamboyan' },
    text: { en: 'It flowers when the rains begin.', id: 'Ia berbunga ketika musim hujan mulai.' },
  },
  {
    name: { en: 'Behind the library', id: 'Di belakang perpustakaan' },
    walk: 3,
    page: { en: 'The mango tree', id: 'Pohon mangga' },
    text: {
      en: 'The first class planted it in 1987.',
      id: 'Angkatan pertama menanamnya pada 1987.',
    },
  },
  {
    name: { en: 'By the pond', id: 'Di tepi kolam' },
    walk: 5,
    page: { en: 'The banyan', id: 'Pohon beringin' },
    text: {
      en: 'Its roots grow down from its branches.',
      id: 'Akarnya tumbuh turun dari dahannya.',
    },
  },
];

/**
 * A course format: one section at a time, as stops of a walk. Its method gets `courseid`; its markup sees `course`,
 * `sections`, and what the course was opened for: `initialSectionId`, `initialSectionNumber`, `moduleId`.
 */
export default plugin({
  component: 'format_trail',
  handlers: { format: { delegate: 'CoreCourseFormatDelegate', method: 'view' } },
  texts: {
    pluginname: { en: 'Trail', id: 'Jalur' },
    stop: { en: 'Stop {{number}} of {{count}}', id: 'Perhentian {{number}} dari {{count}}' },
    walk: {
      en: '{{minutes}} minutes from the last one',
      id: '{{minutes}} menit dari yang sebelumnya',
    },
  },
  styles: `
    .format_trail .stop { display: grid; gap: var(--space-3); padding: var(--space-4) }
    .format_trail .stop > :is(h2, p) { margin: 0 }
    .format_trail nav { display: flex; justify-content: space-between }`,

  seed: (site) => {
    // The course comes before its modules, which refer to it by `TRAIL`. Its `format` is the
    // component's name without the prefix.
    addCourse(site, {
      id: TRAIL,
      categoryid: 3,
      shortname: 'POHON',
      fullname: { en: 'The trees of our school', id: 'Pohon-pohon di sekolah kita' },
      summary: {
        en: '<p>A walk with three stops.</p>',
        id: '<p>Jalan kaki dengan tiga perhentian.</p>',
      },
      format: 'trail',
      days: [-30, 150],
      sections: stops.map(({ name }) => ({ name })),
    });
    // `section` is the index in `stops`, counted from 0, and also makes the ids 3400, 3401 and
    // 3402.
    stops.forEach(({ page, text }, section) =>
      addModule(site, {
        id: 3400 + section,
        instance: 3400 + section,
        course: TRAIL,
        section,
        modname: 'page',
        name: page,
        completion: 'manual',
        files: [{ filename: 'index.html', text }],
      }),
    );

    return {};
  },

  methods: {
    view: ({ courseid }, call) => {
      // `courseid` arrives unchecked, so it is made a number, and the course is required before
      // anything is sent.
      requireCourse(call, Number(courseid));

      // The script picks the section that matches the wanted id or number. `findIndex` gives -1
      // when none does, and `Math.max` turns that into 0, the first stop. From there the buttons
      // change `stop` by one without asking the site again, and are disabled at the ends so that
      // it stays between 0 and `sections.length - 1`.
      return {
        otherdata: { minutes: stops.map(({ walk }) => walk) },
        javascript: `
          const wanted = this.sections.findIndex(
            ({ id, section }) => id === this.initialSectionId || section === this.initialSectionNumber);
          this.stop = Math.max(0, wanted);`,
        html: `
          @if (sections[stop]; as section) {
            <section class="stop reading-width">
              <p class="text-quiet">
                {{ 'plugin.format_trail.stop' | translate: { number: stop + 1, count: sections.length } }}
                @if (CONTENT_OTHERDATA.minutes[stop]; as minutes) {
                  · {{ 'plugin.format_trail.walk' | translate: { minutes } }}
                }
              </p>
              <h2><core-format-text [text]="section.name" /></h2>
              @for (module of section.contents; track module.id) {
                <core-course-module [module]="module" [section]="section" showCompletionConditions />
              }
              <nav>
                <ion-button fill="outline" [disabled]="stop === 0" (click)="stop = stop - 1">
                  {{ 'core.previous' | translate }}
                </ion-button>
                <ion-button [disabled]="stop === sections.length - 1" (click)="stop = stop + 1">
                  {{ 'core.next' | translate }}
                </ion-button>
              </nav>
            </section>
          }`,
      };
    },
  },
});

/*
 * Lets the people of the garden course share out the watering, and shows this in several places of
 * the app. The state is a `rota`, with a user id or `null` for each weekday, and a list of those
 * who want reminders. Methods pass what the markup needs in `otherdata`, and buttons in the markup
 * call the functions by name to change the state. `rotaOf` turns the raw rota into rows for the
 * course page and the profile page.
 */
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Text } from '../core/text.ts';
import { enrolmentOf, requireCourse } from '../courses/data.ts';
import type { Call } from '../feature.ts';
import { GARDEN, gardenOf } from './courses.ts';
import { plugin } from './plugin.ts';

/* One plug-in with an entry in each of the app's lists: course, home screen, main menu, profiles, preferences. */

interface Data {
  /** Who waters, by the day of the week from Monday on. */
  rota: (number | null)[];
  /** Who wants to be reminded of that. */
  reminded: number[];
}

/**
 * In the order of `rota`: index 0 is Monday. `rotaOf` looks names up by this index, so both lists
 * need the same length.
 */
const days: Text[] = [
  { en: 'Monday', id: 'Senin' },
  { en: 'Tuesday', id: 'Selasa' },
  { en: 'Wednesday', id: 'Rabu' },
  { en: 'Thursday', id: 'Kamis' },
  { en: 'Friday', id: 'Jumat' },
];

/**
 * The same for everybody and not part of the stored data; `ripe` goes unchanged to the progress
 * bar on the harvest page.
 */
const crops = [
  { name: { en: 'Water spinach', id: 'Kangkung' }, ripe: 100 },
  { name: { en: 'Chillies', id: 'Cabai rawit' }, ripe: 70 },
  { name: { en: 'Long beans', id: 'Kacang panjang' }, ripe: 25 },
];

export default plugin<Data>({
  component: 'local_garden',

  handlers: {
    rota: {
      delegate: 'CoreCourseOptionsDelegate',
      init: 'init',
      method: 'rota',
      displaydata: { title: 'rota' },
    },
    harvest: {
      delegate: 'CoreMainMenuHomeDelegate',
      init: 'init',
      method: 'harvest',
      displaydata: { title: 'harvest', icon: 'fas-carrot' },
    },
    sowing: {
      delegate: 'CoreMainMenuDelegate',
      method: 'sowing',
      displaydata: { title: 'sowing', icon: 'fas-seedling' },
      ptrenabled: 0,
    },
    duties: {
      delegate: 'CoreUserDelegate',
      init: 'init',
      method: 'duties',
      displaydata: { title: 'duties', icon: 'fas-droplet' },
    },
    reminders: {
      delegate: 'CoreSettingsDelegate',
      init: 'init',
      method: 'reminders',
      displaydata: { title: 'reminders', icon: 'fas-seedling' },
    },
  },

  texts: {
    rota: { en: 'Watering', id: 'Menyiram' },
    take: { en: 'I’ll do it', id: 'Saya saja' },
    nobody: { en: 'Nobody yet', id: 'Belum ada' },
    harvest: { en: 'Harvest', id: 'Panen' },
    sowing: { en: 'How much seed?', id: 'Berapa benihnya?' },
    length: { en: 'Length of the bed in metres', id: 'Panjang bedeng dalam meter' },
    seeds: { en: 'You need {{$a}} bean seeds.', id: 'Kamu perlu {{$a}} benih kacang.' },
    duties: { en: 'Days in the garden', id: 'Hari di kebun' },
    noduties: { en: 'No days this week.', id: 'Tidak ada giliran minggu ini.' },
    reminders: { en: 'Garden', id: 'Kebun' },
    remind: { en: 'Remind me when it is my turn', id: 'Ingatkan saya saat giliran saya' },
  },

  seed: (site) => {
    // The methods below refer to this course, so it has to exist; if another plug-in has added it
    // already, that one is used.
    gardenOf(site);
    // Monday belongs to user 5, Wednesday to 6 and Friday to 4. Tuesday and Thursday are still
    // free.
    return { rota: [5, null, 6, null, 4], reminded: [] };
  },

  methods: {
    // Runs for the handlers that name it in `init`, and disables them for a user without an
    // enrolment in the garden. `sowing` doesn't name it, so the seed calculator isn't tied to the
    // course.
    init: (_, { site, user }) => ({
      disabled: !enrolmentOf(site, user, GARDEN),
      restrict: { courses: [GARDEN] },
    }),

    rota: ({ courseid }, call) => {
      requireCourse(call, Number(courseid));
      return {
        html: `
          <ion-list>
            <ion-item *ngFor="let turn of CONTENT_OTHERDATA.rota">
              <ion-label>
                <h2>{{ turn.name }}</h2>
                <p>{{ turn.person ?? ('plugin.local_garden.nobody' | translate) }}</p>
              </ion-label>
              <ion-button *ngIf="!turn.person" slot="end" size="default" fill="outline" core-site-plugins-call-ws
                name="local_garden_take_turn" [params]="{ day: turn.day }" confirmMessage="" refreshOnSuccess>
                {{ 'plugin.local_garden.take' | translate }}
              </ion-button>
            </ion-item>
          </ion-list>`,
        otherdata: { rota: rotaOf(call) },
      };
    },

    // The page comes without its values, and asks for them.
    harvest: () => ({
      html: `
        <ion-list core-site-plugins-call-ws-on-load name="local_garden_get_crops" (onSuccess)="crops = $event.crops">
          @for (crop of crops; track crop.name) {
            <ion-item>
              <ion-label>
                <h2>{{ crop.name }}</h2>
                <core-progress-bar [progress]="crop.ripe" [a11yText]="crop.name" />
              </ion-label>
            </ion-item>
          }
        </ion-list>`,
    }),

    // The script does the counting, so a new length needs no call to the site. Two seeds go into
    // each started quarter of a metre: 3 m give ceil(12) * 2 = 24, and 1.1 m give ceil(4.4) * 2 =
    // 10. `Math.max` turns a negative length into 0 seeds.
    sowing: () => ({
      html: `
        <div class="stack">
          <ion-input type="number" inputmode="decimal" min="0" fill="outline" labelPlacement="stacked"
            [label]="'plugin.local_garden.length' | translate" [(ngModel)]="metres" />
          <p role="status">{{ 'plugin.local_garden.seeds' | translate: { $a: countSeeds() } }}</p>
        </div>`,
      javascript: `
        this.metres = 3;
        this.countSeeds = () => Math.max(0, Math.ceil(this.metres / 0.25) * 2);`,
    }),

    // Shows the days of `userid`, who need not be the caller. The rows of `rotaOf` carry names and
    // no ids, so the filter looks into the raw rota by `day`; for user 5, the seeded rota leaves
    // Monday. Free days drop out, as `null` equals no id.
    duties: ({ userid }, call) => {
      requireCourse(call, GARDEN);
      return {
        html: `
          <ion-list>
            @for (turn of CONTENT_OTHERDATA.turns; track turn.day) {
              <ion-item><ion-label>{{ turn.name }}</ion-label></ion-item>
            } @empty {
              <core-empty-box icon="fas-droplet" [message]="'plugin.local_garden.noduties' | translate" />
            }
          </ion-list>`,
        otherdata: { turns: rotaOf(call).filter(({ day }) => call.data.rota[day] === userid) },
      };
    },

    // The toggle changes `CONTENT_OTHERDATA.remind`, and the button sends just this key to
    // `local_garden_set_reminder`. `updateCachedContent()` then stores the changed value with the
    // page, which would otherwise come back from the cache with the old one.
    reminders: (_, { data, user }) => ({
      html: `
        <div class="stack">
          <ion-toggle justify="space-between" [(ngModel)]="CONTENT_OTHERDATA.remind">
            {{ 'plugin.local_garden.remind' | translate }}
          </ion-toggle>
          <div class="core-form-buttons">
            <ion-button core-site-plugins-call-ws name="local_garden_set_reminder"
              [useOtherDataForWS]="['remind']" successMessage="" (onSuccess)="updateCachedContent()">
              {{ 'core.save' | translate }}
            </ion-button>
          </div>
        </div>`,
      otherdata: { remind: data.reminded.includes(user.id) },
    }),
  },

  functions: {
    // The page gets the names as plain data and not as text keys, so they go through `say` here.
    local_garden_get_crops: (_, { say }) => ({
      crops: crops.map(({ name, ripe }) => ({ name: say(name), ripe })),
    }),

    local_garden_take_turn: ({ day }, call) => {
      requireCourse(call, GARDEN);
      // A free day is exactly `null`. A day outside the rota gives `undefined`, which is refused
      // as well, so nothing is written beyond the five days.
      if (call.data.rota[Number(day)] !== null) {
        refuse('taken', { en: 'Somebody else was quicker.', id: 'Orang lain sudah lebih dulu.' });
      }
      // No `await` stands between the check and this line, so two requests for one day can't both
      // find it free.
      call.data.rota[Number(day)] = call.user.id;
      return { status: true };
    },

    local_garden_set_reminder: ({ remind }, { data, user }) => {
      // Takes the user out first and adds the id again if `remind` is set, so saving twice still
      // leaves one entry. With [4, 5], user 4 switching it on gives [5, 4], and switching it off
      // gives [5].
      data.reminded = data.reminded.filter((id) => id !== user.id).concat(remind ? [user.id] : []);
      return { status: true };
    },
  },
});

/**
 * On a free day `person` stays `null`, which the markup takes as the sign to offer its button.
 * From the seed, index 1 gives Tuesday with `null`, and index 2 gives Wednesday with the name of
 * user 6. `day` is the index that `local_garden_take_turn` expects back.
 */
const rotaOf = ({ site, data, say }: Call<Data>) =>
  data.rota.map((userid, day) => ({
    day,
    name: say(days[day]),
    person: userid && fullName(site.person(userid)!),
  }));

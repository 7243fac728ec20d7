/*
 * Shows who watered the beds last and lets people say that they have done it. `seed` makes one
 * record per site, `view` reads it, and `block_watering_water` overwrites it. The button in the
 * markup calls that function, and its success refreshes the block, so that `view` runs again with
 * the new name and time.
 */
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import { hour, onEarlierDay } from '../core/school-time.ts';
import { requireCourse } from '../courses/data.ts';
import dashboard from '../dashboard/index.ts';
import { GARDEN, gardenOf } from './courses.ts';
import { plugin } from './plugin.ts';

/** A block, on the dashboard and beside the garden. Its method gets `contextlevel`, `instanceid` and `blockid`. */
export default plugin({
  component: 'block_watering',
  handlers: { block: { delegate: 'CoreBlockDelegate', method: 'view' } },
  styles: '.block_watering p { margin-block-end: var(--space-3) }',
  texts: {
    pluginname: { en: 'Watering', id: 'Menyiram' },
    last: { en: 'Last watered by {{name}}', id: 'Terakhir disiram oleh {{name}}' },
    done: { en: 'I have watered the beds', id: 'Saya sudah menyiram bedeng' },
    thanks: { en: 'The beans thank you.', id: 'Tanaman kacang berterima kasih.' },
  },

  seed: (site) => {
    // The component without "block_"; both placements use it.
    const name = 'watering';
    (gardenOf(site).blocks ??= []).push({ name, title: '', content: '' });
    dashboard.of(site).blocks.push({ id: 90, page: '__default', name, region: 'side-pre' });

    // The time is in seconds, like `now`; the markup multiplies it by 1000 for the date.
    return { userid: 5, time: onEarlierDay(site.now, 1) };
  },

  methods: {
    // What people are called goes into `otherdata`, never into the markup.
    view: (_, { site, data }) => ({
      otherdata: { name: fullName(site.person(data.userid)!), time: data.time },
      html: `
        <div class="core-block-header">
          <h2>{{ 'plugin.block_watering.pluginname' | translate }}</h2>
        </div>
        <p>
          {{ 'plugin.block_watering.last' | translate: CONTENT_OTHERDATA }}<br />
          <span class="text-quiet">{{ CONTENT_OTHERDATA.time * 1000 | coreFormatDate }}</span>
        </p>
        <ion-button fill="outline" core-site-plugins-call-ws name="block_watering_water"
          refreshOnSuccess="true" [successMessage]="'plugin.block_watering.thanks' | translate">
          {{ 'plugin.block_watering.done' | translate }}
        </ion-button>`,
    }),
  },

  functions: {
    block_watering_water: (_, call) => {
      const { data, user, now } = call;
      requireCourse(call, GARDEN);
      // Three hours after the last watering this refuses; at exactly four hours it lets the call
      // through.
      if (now - data.time < 4 * hour) {
        refuse('stillwet', { en: 'The beds are still wet.', id: 'Bedengnya masih basah.' });
      }
      // The record is changed in place, because `data` here is just a local name for what the site
      // keeps.
      Object.assign(data, { userid: user.id, time: now });

      return { status: true };
    },
  },
});

/*
 * Keeps measurements of plants in a course activity: people add heights with a note, read those of
 * others, delete their own and see the average growth. Methods return fixed markup with the values
 * beside it, and the functions behind its buttons change the entries. All logbooks share one list,
 * so requests for entries first find their activity by `cmid` and then see just its part. The
 * order of the list matters: new entries go to the end, and the last one counts as the newest.
 */
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import { day, onEarlierDay } from '../core/school-time.ts';
import { noteView, requireActivity, requireParticipant } from '../courses/activities.ts';
import { moduleExtras } from '../courses/contents.ts';
import { addModule } from '../courses/data.ts';
import { otherUpdates } from '../course-updates/index.ts';
import type { Call } from '../feature.ts';
import { GARDEN, gardenOf, gardenSections } from './courses.ts';
import { type Args, isOldSite, plugin } from './plugin.ts';

/* An activity, and the model for new ones: people measure a plant and write down how tall it is. */

interface Entry {
  /**
   * Unique across all logbooks, since they share one counter.
   */
  id: number;
  cmid: number;
  userid: number;
  /** In centimetres. */
  height: number;
  note: string;
  /**
   * In seconds; the markup multiplies it by 1000 before it formats the date.
   */
  time: number;
}

interface Data {
  entries: Entry[];
  /**
   * The highest id given out so far. Deleting doesn't lower it, so no id is used twice.
   */
  lastId: number;
}

// Markup never has values filled in by the site: what people typed would run as code. They travel in `otherdata`.
const listPage = `
  <div class="stack">
    <form name="measurement" class="stack">
      <ion-input name="height" type="number" inputmode="decimal" fill="outline" labelPlacement="stacked"
        [label]="'plugin.mod_logbook.height' | translate" [(ngModel)]="height" />
      <ion-textarea name="note" fill="outline" labelPlacement="stacked" [autoGrow]="true"
        [label]="'plugin.mod_logbook.note' | translate" [(ngModel)]="note" />
      <div class="core-form-buttons">
        <ion-button core-site-plugins-call-ws name="mod_logbook_add_entry" [params]="{ cmid }" form="measurement"
          refreshOnSuccess [successMessage]="'plugin.mod_logbook.added' | translate"
          (onSuccess)="updateModuleCourseContent(cmid)">
          {{ 'plugin.mod_logbook.add' | translate }}
        </ion-button>
      </div>
    </form>

    <ion-list>
      @for (entry of CONTENT_OTHERDATA.entries; track entry.id) {
        <ion-item button core-site-plugins-new-content method="entry" [args]="{ cmid, entryid: entry.id }"
          [title]="'plugin.mod_logbook.entry' | translate">
          <ion-label>
            <h2>{{ entry.height }} cm</h2>
            <p>{{ entry.author }} · {{ entry.time * 1000 | coreFormatDate: 'strftimedatetimeshort' }}</p>
          </ion-label>
        </ion-item>
      } @empty {
        <core-empty-box icon="fas-seedling" [message]="'plugin.mod_logbook.empty' | translate" />
      }
    </ion-list>

    <ion-button fill="outline" core-site-plugins-new-content samePage [args]="{ courseid, cmid, onlyown: !onlyown }">
      {{ (onlyown ? 'plugin.mod_logbook.showall' : 'plugin.mod_logbook.showown') | translate }}
    </ion-button>
    <ion-button fill="outline" core-site-plugins-call-ws-new-content name="mod_logbook_get_growth"
      [useOtherDataForWS]="['cmid']" method="growth" [title]="'plugin.mod_logbook.growth' | translate">
      {{ 'plugin.mod_logbook.growth' | translate }}
    </ion-button>
  </div>

  <span core-site-plugins-call-ws-on-load name="mod_logbook_view_logbook" [params]="{ cmid }"
    [preSets]="{ getFromCache: false }"></span>`;

// `this` is what the markup sees.
const listScript = `
  this.canLeave = async () => {
    if (this.height || this.note) {
      // This fails when people want to stay.
      await this.CoreDomUtilsProvider.showConfirm(this.TranslateService.instant('core.confirmcanceledit'));
    }
  };

  const deletions = this.CoreEvents.on('mod_logbook_entry_deleted', ({ entryid }) => {
    // No refresh: that would empty the form.
    this.CONTENT_OTHERDATA.entries = this.CONTENT_OTHERDATA.entries.filter(({ id }) => id !== entryid);
    this.updateCachedContent();
    this.updateModuleCourseContent(this.cmid);
  });
  this.ngOnDestroy = () => deletions.off();`;

/**
 * After a deletion, the button triggers 'mod_logbook_entry_deleted'. The script of the list
 * listens for this name and takes the entry out there, so the name and `entryid` must match in
 * both.
 */
const entryPage = `
  @let entry = CONTENT_OTHERDATA.entry;
  <div class="stack">
    <p class="logbook-height">{{ entry.height }} cm</p>
    <p>{{ entry.note }}</p>
    <p class="text-quiet">{{ entry.author }} · {{ entry.time * 1000 | coreFormatDate: 'strftimedatetimeshort' }}</p>
    @if (entry.isown) {
      <ion-button fill="outline" color="danger" core-site-plugins-call-ws name="mod_logbook_delete_entry"
        [params]="{ cmid, entryid }" [confirmMessage]="'plugin.mod_logbook.confirmdelete' | translate"
        goBackOnSuccess successMessage="" (onSuccess)="CoreEvents.trigger('mod_logbook_entry_deleted', { entryid })">
        {{ 'core.delete' | translate }}
      </ion-button>
    }
  </div>`;

/**
 * Kept in a constant because the two registrations after it read its data through
 * `logbook.of(site)`.
 */
const logbook = plugin<Data>({
  component: 'mod_logbook',
  // Off on an old site, so code outside the plug-in has to ask `isOldSite` before it reads the
  // data.
  isOn: (site) => !isOldSite(site),

  handlers: {
    main: { delegate: 'CoreCourseModuleDelegate', method: 'view' },
  },

  moduleType: {
    plural: { en: 'Logbooks', id: 'Buku catatan' },
    purpose: 'collaboration',
    icon: 'M12 21v-9M12 14c0-4-3-6-7-6 0 4 3 6 7 6zM12 12c0-4 3-7 7-7 0 4-3 7-7 7zM7 21h10',
  },

  texts: {
    height: { en: 'Height in cm', id: 'Tinggi dalam cm' },
    note: { en: 'What do you notice?', id: 'Apa yang kamu amati?' },
    add: { en: 'Add measurement', id: 'Tambahkan pengukuran' },
    added: { en: 'Your measurement was added', id: 'Pengukuranmu sudah ditambahkan' },
    empty: { en: 'Nothing measured yet.', id: 'Belum ada yang diukur.' },
    entry: { en: 'Measurement', id: 'Pengukuran' },
    showown: { en: 'Show only mine', id: 'Tampilkan milikku saja' },
    showall: { en: 'Show all', id: 'Tampilkan semua' },
    growth: { en: 'How fast does it grow?', id: 'Seberapa cepat tumbuhnya?' },
    perday: { en: 'in a day, on average', id: 'dalam sehari, rata-rata' },
    confirmdelete: { en: 'Delete this measurement?', id: 'Hapus pengukuran ini?' },
  },

  styles: '.logbook-height { font-size: 2.5rem; font-weight: 600; }',

  seed: (site) => {
    gardenOf(site);
    addModule(site, {
      id: 3300,
      course: GARDEN,
      section: gardenSections.growing,
      modname: 'logbook',
      instance: 1,
      name: { en: 'Our long beans', id: 'Kacang panjang kita' },
      description: {
        en: '<p>Measure the plant at the red stick, from the ground to its tip.</p>',
        id: '<p>Ukur tanaman di ajir merah, dari tanah sampai pucuknya.</p>',
      },
      completion: [{ rule: 'view', description: { en: 'View', id: 'Lihat' } }],
    });
    // Stands from the oldest to the newest, as readers of the list expect. The index gives the ids
    // 1 to 3.
    const entries = [
      {
        userid: 5,
        height: 4,
        note: 'Dua daun pertama sudah terbuka.',
        time: onEarlierDay(site.now, 9),
      },
      { userid: 4, height: 11, note: 'Mulai melilit ajir.', time: onEarlierDay(site.now, 5) },
      {
        userid: 6,
        height: 20,
        note: 'Ada kutu daun di pucuknya.',
        time: onEarlierDay(site.now, 1),
      },
    ].map((entry, index) => ({ ...entry, id: index + 1, cmid: 3300 }));

    // `lastId` starts at 3 here, so the first measurement that somebody adds gets the id 4.
    return { entries, lastId: entries.length };
  },

  methods: {
    view: (args, call) => {
      const { id: cmid } = requireLogbook(args, call);
      // Puts the newest first. `filter` and `toReversed` make new arrays, so the stored order
      // stays. The seed gives the ids 3, 2, 1, and with `onlyown`, user 4 sees just 2.
      const entries = entriesOf(cmid, call.data)
        .filter(({ userid }) => !args.onlyown || userid === call.user.id)
        .toReversed();

      // `linked` repeats the method and arguments with which the markup opens each entry, so a
      // change to one belongs in the other too.
      return {
        html: listPage,
        javascript: listScript,
        otherdata: { cmid, entries: entries.map((entry) => recordOf(entry, call)) },
        linked: entries.map(({ id }) => ({ method: 'entry', args: { cmid, entryid: id } })),
      };
    },

    entry: (args, call) => ({
      html: entryPage,
      otherdata: { entry: recordOf(requireEntry(args, call), call) },
    }),

    // The markup sees the arguments, and among these is what the function has answered.
    growth: () => ({
      html: `
        <p class="logbook-height">{{ perday }} cm</p>
        <p>{{ 'plugin.mod_logbook.perday' | translate }}</p>`,
    }),
  },

  functions: {
    mod_logbook_view_logbook: (params, call) => noteView(call, requireLogbook(params, call)),

    mod_logbook_add_entry: (params, call) => {
      const module = requireLogbook(params, call);
      requireParticipant(call, module);
      const height = Number(params.height);
      // Written as a negation so that NaN is refused as well: `Number('abc')` fails both
      // comparisons. 0 is refused, while 0.5 and 500 pass.
      if (!(height > 0 && height <= 500)) {
        refuse('invalidheight', {
          en: 'Enter a height of up to 500 cm.',
          id: 'Masukkan tinggi paling banyak 500 cm.',
        });
      }
      const { data, user, now } = call;
      // A missing note is no error: it is stored as an empty text.
      const note = String(params.note ?? '');
      // Counts up after the checks, so a refused measurement uses up no id.
      const id = ++data.lastId;
      // Must go to the end: the growth and the course page take the last entry as the newest.
      data.entries.push({ id, cmid: module.id, userid: user.id, height, note, time: now });
      return { id };
    },

    mod_logbook_delete_entry: (params, call) => {
      const entry = requireEntry(params, call);
      // The page hides the button on entries of others, but the function can be called without the
      // page, so it checks the owner itself.
      if (entry.userid !== call.user.id) {
        refuse('nopermissions');
      }
      // `requireEntry` returns the very object from the list and not a copy, so `indexOf` finds
      // it.
      call.data.entries.splice(call.data.entries.indexOf(entry), 1);
      return { status: true };
    },

    mod_logbook_get_growth: (params, call) => {
      const entries = entriesOf(requireLogbook(params, call).id, call.data);
      const [first, last] = [entries.at(0), entries.at(-1)];
      // Centimetres a day between the first and the last entry; those in between don't count. The
      // seed has 20 - 4 = 16 cm over about eight days, so roughly 2 a day.
      const growth =
        first && last && ((last.height - first.height) * day) / (last.time - first.time);
      // No entries leave `undefined`, a single one gives 0 / 0, which is NaN, and two at the same
      // time with different heights give an infinite value. `Number.isFinite` is false for all of
      // these, so the answer is 0. `toFixed` rounds to one decimal but returns a text, hence the
      // `Number` around it.
      return { perday: Number.isFinite(growth) ? Number(growth!.toFixed(1)) : 0 };
    },
  },
});

export default logbook;

/** Its course tells how tall the plant is. */
moduleExtras['logbook'] = ({ id }, { site, say }) => {
  // On an old site or in an empty logbook, `last` is `undefined`, and so is `afterlink`. With the
  // seeded entries, it reads 'Now 20 cm' in English.
  const last = isOldSite(site) ? undefined : entriesOf(id, logbook.of(site)).at(-1);
  return { afterlink: last && `${say({ en: 'Now', id: 'Sekarang' })} ${last.height} cm` };
};

/** A new entry makes downloads out of date. */
otherUpdates['logbook'] = ({ id }, { site }) =>
  isOldSite(site)
    ? []
    : entriesOf(id, logbook.of(site)).map(({ time }) => ({ name: 'entries', time }));

const requireLogbook = ({ cmid }: Args, call: Call) =>
  requireActivity(call, 'logbook', { cmid: Number(cmid) });

/**
 * Keeps the order of the list, so `at(0)` is the oldest entry and `at(-1)` the newest. The array
 * is new but holds the stored objects: changing the array leaves the data alone, changing an entry
 * doesn't.
 */
const entriesOf = (cmid: number, { entries }: Data) =>
  entries.filter((entry) => entry.cmid === cmid);

/**
 * Searches just the entries of the activity in `cmid`, so an id from another logbook is refused
 * like one that doesn't exist. The comparison is strict, so `entryid` has to be a number.
 */
const requireEntry = (args: Args, call: Call<Data>) =>
  entriesOf(requireLogbook(args, call).id, call.data).find(({ id }) => id === args.entryid) ??
  refuse('invalidrecord');

/**
 * Takes `userid` out and sends the author's name and `isown` in its place, so the markup can
 * decide on the delete button without comparing ids. The other fields go along unchanged.
 */
const recordOf = ({ userid, ...entry }: Entry, { site, user }: Call) => ({
  ...entry,
  author: fullName(site.person(userid)!),
  isown: userid === user.id,
});

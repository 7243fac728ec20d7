/*
 * Puts an activity with the logbook's module name on the old site alone, with one module in the
 * garden. Its `init` script hands `year` to the markup of `view`, so the two have to agree on that
 * name.
 */
import { requireActivity } from '../courses/activities.ts';
import { addModule } from '../courses/data.ts';
import { GARDEN, gardenOf, gardenSections } from './courses.ts';
import { isOldSite, plugin } from './plugin.ts';

/* What the old site has under the logbook's name: another plug-in, with other texts, styles and scripts. */
export default plugin({
  component: 'mod_logbook',
  version: '2019051700',
  isOn: isOldSite,

  handlers: {
    main: { delegate: 'CoreCourseModuleDelegate', init: 'init', method: 'view' },
  },

  texts: {
    entry: { en: 'Harvest of the year', id: 'Panen tahun' },
  },

  styles: `.logbook-height { padding: 1rem; border: 3px double; font-family: serif; text-align: center; }`,

  seed: (site) => {
    gardenOf(site);
    addModule(site, {
      id: 3300,
      course: GARDEN,
      section: gardenSections.growing,
      modname: 'logbook',
      instance: 1,
      name: { en: 'Our long beans', id: 'Kacang panjang kita' },
    });
    return {};
  },

  methods: {
    init: () => ({ javascript: 'return { year: 2019 };' }),

    view: ({ cmid }, call) => {
      // `cmid` comes from the app unchecked, so it is made a number before the module is looked
      // up.
      requireActivity(call, 'logbook', { cmid: Number(cmid) });
      return {
        html: `<p class="logbook-height">{{ 'plugin.mod_logbook.entry' | translate }} {{ year }}: 14 kg</p>`,
      };
    },
  },
});

import { requireActivity } from '../courses/activities.ts';
import { plugin } from './plugin.ts';

/** Has the name of an activity that the app knows. So it shows only where the site lacks that one's functions. */
export default plugin({
  component: 'mod_bigbluebuttonbn',
  handlers: { activity: { delegate: 'CoreCourseModuleDelegate', method: 'view' } },
  texts: {
    pluginname: { en: 'Virtual classroom', id: 'Kelas virtual' },
    phone: {
      en: 'This room is open by telephone: call 021 555 0142, and type {{room}}.',
      id: 'Ruang ini bisa diikuti lewat telepon: hubungi 021 555 0142, lalu ketik {{room}}.',
    },
  },

  methods: {
    view: ({ cmid }, call) => ({
      otherdata: { room: requireActivity(call, 'bigbluebuttonbn', { cmid: Number(cmid) }).id },
      html: `
        <core-notice icon="fas-circle-info">
          {{ 'plugin.mod_bigbluebuttonbn.phone' | translate: CONTENT_OTHERDATA }}
        </core-notice>`,
    }),
  },
});

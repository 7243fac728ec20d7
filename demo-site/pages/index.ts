/*
 * Serves the content of page activities and notes when somebody has viewed one, keeping no data of
 * its own.
 */
import { noteView, requireActivity } from '../courses/activities.ts';
import { lastChange, moduleFile } from '../courses/contents.ts';
import { refuse } from '../core/refusal.ts';
import { feature } from '../feature.ts';

export default feature({
  name: 'pages',
  seed: () => ({}),

  functions: {
    mod_page_get_page: ({ cmid }, call) => {
      const module = requireActivity(call, 'page', { cmid });
      // A page's text is the file index.html of its module; without that file the call is refused.
      const file = moduleFile(module, 'index.html', call) ?? refuse('invalidrecord');
      return {
        id: module.instance,
        cmid,
        content: String(file.content),
        timemodified: lastChange(module, call),
      };
    },

    mod_page_view_page: ({ pageid }, call) =>
      noteView(call, requireActivity(call, 'page', { instance: pageid })),
  },
});

import { moduleFile, requireModule } from '../courses/contents.ts';
import { coursesOf } from '../courses/data.ts';
import { refuse } from '../core/refusal.ts';
import { feature } from '../feature.ts';

export default feature({
  name: 'pages',
  seed: () => ({}),

  functions: {
    mod_page_get_page: ({ cmid }, call) => {
      const module = requireModule(call, ({ id, modname }) => id === cmid && modname === 'page');
      const file = moduleFile(module, 'index.html', call) ?? refuse('invalidrecord');
      return {
        id: module.instance,
        cmid,
        content: String(file.content),
        timemodified: coursesOf(call.site).began,
      };
    },
  },
});

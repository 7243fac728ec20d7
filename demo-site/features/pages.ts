import { lastChange, moduleFile, requireModule } from '../courses/contents.ts';
import { coursesOf } from '../courses/data.ts';
import { refuse } from '../core/refusal.ts';
import { feature } from '../feature.ts';
import type { Module } from '../seed/courses.ts';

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
        timemodified: lastChange(module, call),
      };
    },

    mod_page_view_page: ({ pageid }, call) => {
      const isWanted = ({ instance, modname }: Module) => instance === pageid && modname === 'page';
      const { id: cmid } = requireModule(call, isWanted);
      coursesOf(call.site).viewed.push({ cmid, userid: call.user.id, time: call.now });
      return { status: true };
    },
  },
});

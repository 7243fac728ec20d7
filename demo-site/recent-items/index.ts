import { iconOf, isUsable } from '../courses/contents.ts';
import { coursesOf, enrolmentOf } from '../courses/data.ts';
import { feature } from '../feature.ts';
import { moduleTypes } from '../courses/module-types.ts';

export default feature({
  name: 'recent-items',
  seed: () => ({}),

  functions: {
    block_recentlyaccesseditems_get_recent_items: ({ limit }, call) => {
      const { site, user, say } = call;
      const { opened, modules, courses } = coursesOf(site);
      return opened
        .filter(({ userid }) => userid === user.id)
        .sort((a, b) => b.time - a.time)
        .map(({ cmid }) => modules.find(({ id }) => id === cmid))
        .filter((module) => module !== undefined)
        .filter((module) => enrolmentOf(site, user, module.course) || user.admin)
        .filter((module) => isUsable(module, call))
        .slice(0, limit)
        .map((module) => ({
          cmid: module.id,
          name: say(module.name),
          modname: module.modname,
          courseid: module.course,
          coursename: say(courses.find(({ id }) => id === module.course)!.fullname),
          viewurl: `${site.url}/mod/${module.modname}/view.php?id=${module.id}`,
          iconurl: iconOf(site, module),
          purpose: moduleTypes[module.modname].purpose,
          branded: false,
        }));
    },
  },
});

import { coursesOf, requireCourse, teaches } from '../courses/data.ts';
import { refuse, requireById } from '../core/refusal.ts';
import { feature } from '../feature.ts';

const modes = { separate: 1, visible: 2 };

export default feature({
  name: 'groups',
  seed: () => ({}),

  functions: {
    core_group_get_activity_groups: ({ cmid, userid }, call) => {
      const { site, user } = call;
      const { modules, groups } = coursesOf(site);
      const module = requireById(modules, cmid);
      requireCourse(call, module.course);
      const canaccessallgroups = teaches(site, user, module.course);
      const person = userid ?? user.id;
      if (person !== user.id && !canaccessallgroups) {
        refuse('nopermissions');
      }
      const seesAll = module.groups === 'visible' || (canaccessallgroups && person === user.id);

      return {
        groupmode: module.groups ? modes[module.groups] : 0,
        canaccessallgroups,
        groups: groups
          .filter(({ courseid }) => courseid === module.course)
          .filter(({ members }) => seesAll || members.includes(person))
          .map(({ id, name }) => ({ id, name })),
      };
    },

    core_group_get_user_groups: ({ courseid }, call) => {
      requireCourse(call, courseid);
      return {
        groups: coursesOf(call.site)
          .groups.filter((group) => group.courseid === courseid)
          .filter(
            ({ members }) =>
              members.includes(call.user.id) || teaches(call.site, call.user, courseid),
          )
          .map(({ id, name }) => ({ id, name })),
      };
    },
  },
});

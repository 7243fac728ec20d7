import { phpText } from '../core/php-text.ts';
import { noteView, requireActivity } from '../courses/activities.ts';
import { linkOf, markup } from '../courses/contents.ts';
import { addModule, coursesOf, requireCourse } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import type { Module } from '../courses/seed.ts';
import { gamelanMaterials, gamelanSections, oddMaterials } from './seed.ts';

/** How apps are to show something, in the numbers of `RESOURCELIB_DISPLAY_...`. */
const displays = { auto: 0, embed: 1, frame: 2, open: 5 };

/** Files, folders, links and labels. */
export default feature({
  name: 'resources',

  seed: (site) => {
    coursesOf(site)
      .courses.find(({ id }) => id === 5)!
      .sections.push(...structuredClone(gamelanSections));
    [...gamelanMaterials, ...oddMaterials].forEach((module) =>
      addModule(site, structuredClone(module)),
    );
    return {};
  },

  functions: {
    mod_label_get_labels_by_courses: ({ courseids }, call) => {
      courseids.forEach((id) => requireCourse(call, id));
      const labels = coursesOf(call.site).modules.filter(
        ({ modname, course, hidden }) =>
          modname === 'label' && courseids.includes(course) && !hidden,
      );
      return {
        labels: labels.map((module) => ({
          id: module.instance,
          coursemodule: module.id,
          course: module.course,
          name: call.say(module.name),
          intro: introOf(module, call),
        })),
      };
    },

    mod_url_get_url: ({ cmid }, call) => {
      const module = requireActivity(call, 'url', { cmid });
      return { ...recordOf(module, call), externalurl: linkOf(module, call) };
    },
    mod_url_view_url: ({ urlid }, call) =>
      noteView(call, requireActivity(call, 'url', { instance: urlid })),

    mod_resource_get_resource: ({ cmid }, call) =>
      recordOf(requireActivity(call, 'resource', { cmid }), call),
    mod_resource_view_resource: ({ resourceid }, call) =>
      noteView(call, requireActivity(call, 'resource', { instance: resourceid })),

    mod_folder_view_folder: ({ folderid }, call) =>
      noteView(call, requireActivity(call, 'folder', { instance: folderid })),
  },
});

const introOf = ({ description, course }: Module, call: Call) => markup(description, course, call);

function recordOf(module: Module, call: Call) {
  return {
    id: module.instance,
    cmid: module.id,
    name: call.say(module.name),
    intro: introOf(module, call),
    display: displays[module.display ?? 'auto'],
    displayoptions: phpText({ printintro: true }),
  };
}

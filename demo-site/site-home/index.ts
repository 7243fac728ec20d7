/*
 * Fills the home page, which is stored as a course, with its forum, modules and blocks, and tells
 * the app where the news forum is.
 */
import { refuse } from '../core/refusal.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import { addModule, coursesOf, requireCourse, siteHomeId } from '../courses/data.ts';
import { feature } from '../feature.ts';
import { newsForum, siteHomeBlocks, siteHomeModules } from './seed.ts';

export default feature({
  name: 'site-home',

  seed: (site) => {
    addModule(site, newsForum);
    for (const module of siteHomeModules) {
      // Works on a copy, because the seed is shared by sites with different addresses.
      addModule(site, { ...module, description: withAddress(module.description, site) });
    }
    coursesOf(site).courses.find(({ id }) => id === siteHomeId)!.blocks = siteHomeBlocks;

    return {};
  },

  functions: {
    core_course_get_news_forum: ({ courseid }, call) => {
      requireCourse(call, courseid);
      // Only the home page has a news forum; other courses are refused, even for their members.
      if (courseid !== siteHomeId) {
        refuse('invalidrecord');
      }
      return { id: newsForum.instance, cmid: newsForum.id, course: courseid };
    },
  },
});

function withAddress(text: Text | undefined, { url }: DemoSite): Text | undefined {
  return typeof text === 'object'
    ? { en: text.en.replaceAll('@site', url), id: text.id.replaceAll('@site', url) }
    : text;
}

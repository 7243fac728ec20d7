import type { CoreTagAreaHandler } from '@/services/delegates/tag-area-delegate';

export interface TaggedItem {
  name: string;
  url: string;
}

/** The links to courses and to activities, in the order in which the site lists them. */
const LINKS = 'a[href*="/course/view.php"], a[href*="/mod/"]';

const makeHandler = (name: string, type: string): CoreTagAreaHandler => ({
  name,
  type,
  isEnabled: async () => true,
  parseContent: (content) => {
    const page = new DOMParser().parseFromString(content, 'text/html');

    return [...page.querySelectorAll<HTMLAnchorElement>(LINKS)]
      .map((link) => ({ name: link.textContent.trim(), url: link.getAttribute('href')! }))
      .filter((item) => item.name);
  },
  getComponent: async () => (await import('./tagged-items')).CoreCourseTaggedItemsComponent,
});

export const courseTagArea = makeHandler('CoreCourseTagAreaHandler', 'core/course');
export const courseModulesTagArea = makeHandler(
  'CoreCourseModulesTagAreaHandler',
  'core/course_modules',
);

export interface Screen {
  name: string;
  path: string;
  /** Who looks at it: somebody of the demo site, or nobody who is signed in. */
  who?: string | null;
}

/** All screens, for the check whether everybody can use them. Each feature adds its own. */
export const screens: Screen[] = [
  { name: 'sign in', path: '/', who: null },
  { name: 'settings', path: '/settings', who: null },
  { name: 'general settings', path: '/settings/general', who: null },
  { name: 'space on this device', path: '/settings/spaceusage' },
  { name: 'synchronisation', path: '/settings/sync' },
  { name: 'about', path: '/settings/about', who: null },
  { name: 'licences', path: '/settings/about/licenses', who: null },
  { name: 'device', path: '/settings/about/deviceinfo', who: null },
  { name: 'dashboard', path: '/main/home/dashboard' },
  { name: 'site home', path: '/main/home/site' },
  { name: 'my courses', path: '/main/courses' },
  { name: 'notifications', path: '/main/notifications' },
  { name: 'notification', path: '/main/notifications/list/55' },
  { name: 'ways of notifications', path: '/main/more/preferences/notifications' },
  { name: 'more', path: '/main/more' },
  { name: 'preferences', path: '/main/more/preferences' },
  { name: 'search for courses', path: '/main/courses/list;mode=search' },
  { name: 'categories', path: '/main/courses/categories' },
  { name: 'course', path: '/main/courses/course/2' },
  { name: 'course, as its teacher', path: '/main/courses/course/2', who: 'teacher' },
  { name: 'summary of a course', path: '/main/courses/course/81/summary' },
  { name: 'page', path: '/main/courses/mod_page/2/120' },
  { name: 'calendar', path: '/main/calendar' },
  { name: 'what comes next', path: '/main/calendar/index;upcoming=true' },
  { name: 'day of the calendar', path: '/main/calendar/day' },
  { name: 'event', path: '/main/calendar/event/33' },
  { name: 'new event', path: '/main/calendar/edit/0' },
  { name: 'settings of the calendar', path: '/main/calendar/calendar-settings' },
  { name: 'activity without a screen', path: '/main/courses/course/8/805/module-preview' },
  { name: 'book', path: '/main/courses/mod_book/5/2300' },
  { name: 'chapter of a book', path: '/main/courses/mod_book/5/2300/contents' },
  { name: 'file', path: '/main/courses/mod_resource/5/530' },
  { name: 'folder', path: '/main/courses/mod_folder/5/2400' },
  { name: 'link', path: '/main/courses/mod_url/5/540' },
  { name: 'quiz', path: '/main/courses/mod_quiz/2/1100' },
  { name: 'questions of a quiz', path: '/main/courses/mod_quiz/2/1100/player' },
  { name: 'review of an attempt', path: '/main/courses/mod_quiz/2/1100/review/1' },
  { name: 'forum', path: '/main/courses/mod_forum/2/2800' },
  { name: 'discussion', path: '/main/courses/mod_forum/discussion/1' },
  { name: 'new discussion', path: '/main/courses/mod_forum/2/2803/new/0' },
  { name: 'search in forums', path: '/main/courses/forum/search;courseId=2' },
  { name: 'external tool', path: '/main/courses/mod_lti/5/2500' },
];

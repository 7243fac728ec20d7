/** A site's plug-in has changed an activity: the page of its course shows that one as it is now. */
export const CORE_SITE_PLUGINS_UPDATE_COURSE_CONTENT = 'site_plugins_update_course_content';

declare global {
  interface CoreEventsData {
    /** With `alreadyFetched`, the stored answer about the activity is the new one. */
    site_plugins_update_course_content: { cmId: number; alreadyFetched?: boolean };
  }
}

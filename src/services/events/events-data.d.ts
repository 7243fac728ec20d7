/**
 * What each event carries, by the text of its constant.
 * Features add theirs in a `declare global { interface CoreEventsData { ... } }` beside their event's name.
 */
interface CoreEventsData {
  login: { siteId: string };
  logout: { siteId: string };
  site_updated: { siteId: string };
  site_plugins_loaded: { siteId: string };
  site_deleted: { siteId: string };
  session_expired: { siteId: string } & import('../sites/redirect').CoreRedirectData;
  session_renewed: { siteId: string };
  password_change_forced: { siteId: string };
  site_policy_not_agreed: { siteId: string };
  site_policy_agreed: { siteId: string };
  profile_incomplete: { siteId: string };
  login_site_checked: {
    config: import('../sites/public-config.contract').CoreSitePublicConfigRecord;
    siteId?: string;
  };
  login_site_unchecked: {
    config?: import('../sites/public-config.contract').CoreSitePublicConfigRecord;
    loginSuccessful: boolean;
    siteId?: string;
  };
  complete_required_profile_data_finished: { path: string; siteId: string };
  app_launched_url: { url: string };
  language_changed: string;
  notification_sound_changed: { enabled: boolean; siteId: string };
  send_on_enter_changed: { sendOnEnter: boolean; siteId: string };
  orientation_change: { orientation: string };
  full_screen_changed: { enabled: boolean };
  select_course_tab: {
    courseId?: number;
    name?: string;
    sectionId?: number;
    sectionNumber?: number;
  };
  course_status_changed: { courseId: number; status: string; siteId: string };
  section_status_changed: { sectionId: number; courseId: number; siteId: string };
  package_status_changed: {
    component: string;
    componentId?: string | number;
    courseId?: number;
    status: string;
    siteId: string;
  };
  activity_data_sent: { module: string };
  main_home_loaded: Record<never, never>;
  iab_load_stop: { url: string };
  iab_message: Record<string, unknown>;
  iab_exit: Record<never, never>;
}

import type { SiteDone, SiteFile, SiteFunction, SiteWarning } from '../sites/protocol.contract';

/** A course as everybody may see it. */
export interface CoreCourseRecord {
  id: number;
  fullname: string;
  displayname: string;
  shortname: string;
  summary: string;
  categoryid: number;
  categoryname?: string;
  courseimage?: string;
  /** 0 when hidden from students. */
  visible?: number;
  startdate?: number;
  enddate?: number;
  /** The largest file that may be sent, in bytes. */
  maxbytes?: number;
  /** "topics", "weeks" and the like. */
  format?: string;
  lang?: string;
  /** Whether its activities may stand indented; absent on sites that always allow it. */
  indentation?: boolean;
  /** Whether its page shows one section at a time, unless the person wants all. */
  onesectionperpage?: boolean;
  /** Whether its page shows the dates of activities, and what completes them. Yes when absent. */
  showactivitydates?: boolean;
  showcompletionconditions?: boolean;
  /** How people can join, as in "manual", "self", "guest". */
  enrollmentmethods?: string[];
  contacts?: { id: number; fullname: string }[];
  /** What else the site wants to tell about it. The value may hold markup. */
  customfields?: { name: string; shortname: string; type: string; value: string }[];
}

/** A course of the person who is signed in. */
export interface CoreEnrolledCourseRecord extends CoreCourseRecord {
  /** In percent; null when the course doesn't track it. */
  progress?: number | null;
  completionusertracked?: boolean;
  isfavourite?: boolean;
  /** Hidden from the person's own overview. */
  hidden?: boolean;
  lastaccess?: number;
}

export interface CoreCourseSearchPage {
  total: number;
  courses: CoreCourseRecord[];
}

export interface CoreCourseCategoryRecord {
  id: number;
  name: string;
  description?: string;
  parent: number;
  depth: number;
  coursecount: number;
}

export interface CoreCourseSectionRecord {
  id: number;
  course: number;
  name: string;
  /** Its number in the course; 0 is the general one at the top. */
  section: number;
  summary: string;
  visible: number;
  uservisible: boolean;
  availabilityinfo?: string;
  hiddenbynumsections?: number;
  /** Modules and subsections, in the order shown; only modules have a `modname`. */
  contents: (CoreCourseModuleRecord | CoreCourseSectionRecord)[];
}

export interface CoreCourseModuleRecord {
  /** The course module id ("cmid"). */
  id: number;
  name: string;
  modname: string;
  modplural: string;
  modicon: string;
  /** The activity's own id. */
  instance: number;
  contextid?: number;
  course: number;
  /** The id of its section. */
  section: number;
  url?: string;
  visible: number;
  uservisible: boolean;
  visibleoncoursepage: number;
  isStealth?: boolean;
  indent: number;
  description?: string;
  availabilityinfo?: string;
  purpose?: string;
  branded?: boolean;
  /** Settings that only the activity itself understands, as JSON. */
  customdata?: string;
  /** Markup that stands after its name, such as how many posts are new. */
  afterlink?: string;
  dates?: { id: string; label: string; timestamp: number; relativeto?: number }[];
  contents?: CoreCourseModuleFile[];
  contentsinfo?: {
    filescount: number;
    filessize: number;
    lastmodified: number;
    mimetypes: string[];
    /** Where the files come from, when that is outside the site. */
    repositorytype?: string;
  };
  completiondata?: CoreCourseModuleCompletionRecord;
  /** Only from `core_course_get_module`, for those who grade. */
  gradeinfo?: CoreCourseModuleGradeInfo;
}

export interface CoreCourseModuleFile extends SiteFile {
  type: 'file' | 'url' | 'content';
  content?: string;
  author?: string;
  license?: string;
  /** Whether the file lies outside the site, and where. */
  isexternalfile?: boolean;
  repositorytype?: string;
}

export interface CoreCourseModuleCompletionRecord {
  cmid: number;
  courseId: number;
  /** 0 until done, 2 and 3 when a grade decides: passed or failed. */
  state: number;
  /** When the state last changed, in seconds. */
  timecompleted?: number;
  isautomatic: boolean;
  istrackeduser: boolean;
  overrideby?: number;
  /** What completes an automatic one. The status is as in `state`. */
  details: { rulename: string; rulevalue: { status: number; description: string } }[];
}

export interface CoreCourseModuleGradeInfo {
  grade?: number;
  /** The scale's items, separated by commas. */
  scale?: string;
  advancedgrading?: { method: string }[];
  outcomes?: { id: number; name: string; scale: string }[];
}

/** A block beside the contents of a course, with the markup that the site has made of it. */
export interface CoreCourseBlockRecord {
  instanceid: number;
  /** The kind of block, as in "html". */
  name: string;
  region: string;
  visible: boolean;
  contents?: { title: string; content: string; footer: string };
}

/** What somebody can open in a course, or do there, by name: "participants", "grades", "update". */
export interface CoreCourseUserOptions {
  courseid: number;
  options: Record<string, boolean>;
}

interface Viewed {
  status: boolean;
  warnings?: SiteWarning[];
}

declare global {
  interface SiteFunctions {
    core_course_get_user_courses: SiteFunction<Record<never, never>, CoreEnrolledCourseRecord[]>;
    /** Fields: "id", "ids" (separated by commas), "shortname", "category"; without one, every course. */
    core_course_get_courses_by_field: SiteFunction<
      { field?: string; value?: string },
      CoreCourseRecord[]
    >;
    /** The courses with all these words, page by page; `total` counts those of all pages. */
    core_course_search_courses: SiteFunction<
      { text: string; page: number; perpage: number; onlyenrolled: boolean },
      CoreCourseSearchPage
    >;
    core_course_get_categories: SiteFunction<
      { categoryid: number; addsubcategories: boolean },
      CoreCourseCategoryRecord[]
    >;
    core_course_get_contents: SiteFunction<{ courseid: number }, CoreCourseSectionRecord[]>;
    core_course_get_module: SiteFunction<{ cmid: number }, CoreCourseModuleRecord>;
    core_course_get_module_by_instance: SiteFunction<
      { instance: number; modname: string },
      CoreCourseModuleRecord
    >;
    core_block_get_course_blocks: SiteFunction<
      { courseid: number },
      { blocks: CoreCourseBlockRecord[] }
    >;
    /** The pages of these courses that the person may open. */
    core_course_get_user_navigation_options: SiteFunction<
      { courseids: number[] },
      CoreCourseUserOptions[]
    >;
    /** What the person may change in these courses. */
    core_course_get_user_administration_options: SiteFunction<
      { courseids: number[] },
      CoreCourseUserOptions[]
    >;
    core_course_set_favourite: SiteFunction<{ courseid: number; favourite: boolean }, SiteDone>;
    core_course_view_course: SiteFunction<{ courseid: number; section?: number }, Viewed>;
    /** "dashboard" or "my". */
    core_my_view_page: SiteFunction<{ page: string }, Viewed>;
    core_completion_update_manual: SiteFunction<{ cmid: number; completed: boolean }, SiteDone>;
  }
}

import type { SiteFunction, SiteWarning } from '../sites/protocol.contract';

/** What somebody has got for something, as the site words it. Texts may hold markup; "-" stands for none. */
export interface CoreGradeTexts {
  grade?: string;
  weight?: string;
  range?: string;
  percentage?: string;
  lettergrade?: string;
  rank?: string;
  average?: string;
  feedback?: string;
  contributiontocoursetotal?: string;
}

/** A grade of somebody with its details. */
export interface CoreGradeRecord extends CoreGradeTexts {
  id: number;
  /** The name of what was graded. */
  gradeitem: string;
  /** The type of the module, when it is the module's own grade and not one of its outcomes. */
  itemmodule?: string;
}

/** A row of somebody's grades in a course, in the order in which they are shown. */
export interface CoreGradesTableRecord extends CoreGradeRecord {
  /** The heading of a category, something graded in it, or what it comes to. The first row is that of the course. */
  itemtype: 'category' | 'item' | 'total';
  /** How many categories are around it. Sites before 4.1 don't tell. */
  level?: number;
  /** On sites before 4.1: how many rows a category spans, with its heading. */
  rowspan?: number;
  /** The activity that it belongs to, and the address of its icon. */
  cmid?: number;
  image?: string;
  /** Whether it was enough, where there is something to pass. */
  passed?: boolean;
  /** Students don't see it yet. */
  hidden?: boolean;
  /** Changed by a teacher in the gradebook. */
  overridden?: boolean;
}

/** Somebody's grades in a course. */
export interface CoreGradesTable {
  courseid: number;
  userid: number;
  /** What the course shows beside the names, in order: the names of members of `CoreGradeTexts`. */
  columns: string[];
  rows: CoreGradesTableRecord[];
}

/** A grade of an activity, for those who change it. */
export interface CoreGradeItemRecord {
  id: number;
  cmid?: number;
  itemname: string;
  itemnumber?: number;
  outcomeid?: number;
  scaleid?: number;
  gradeformatted: string;
  /** Seconds. */
  gradedategraded?: number;
  gradeislocked?: boolean;
  gradeisoverridden?: boolean;
}

export interface CoreCourseGradeRecord {
  courseid: number;
  /** As the site words it; "-" for none. */
  grade: string;
}

interface Viewed {
  status: boolean;
  warnings?: SiteWarning[];
}

declare global {
  interface SiteFunctions {
    /** The person's own grades in a module. */
    core_grades_get_module_grades: SiteFunction<{ cmid: number }, CoreGradeRecord[]>;
    gradereport_user_get_grades_table: SiteFunction<
      { courseid: number; userid: number },
      CoreGradesTable
    >;
    gradereport_user_get_grade_items: SiteFunction<
      { courseid: number; userid: number },
      CoreGradeItemRecord[]
    >;
    gradereport_user_view_grade_report: SiteFunction<{ courseid: number; userid: number }, Viewed>;
    /** The person's own grade in each course. */
    gradereport_overview_get_course_grades: SiteFunction<
      Record<string, never>,
      CoreCourseGradeRecord[]
    >;
    gradereport_overview_view_grade_report: SiteFunction<Record<string, never>, Viewed>;
  }
}

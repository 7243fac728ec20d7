import type { SiteFunction } from '../sites/protocol.contract';

/** A grade of somebody with its details, as the site words them. Texts may hold markup; "-" stands for none. */
export interface CoreGradeRecord {
  id: number;
  /** The name of what was graded. */
  gradeitem: string;
  /** The type of the module, when it is the module's own grade and not one of its outcomes. */
  itemmodule?: string;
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

declare global {
  interface SiteFunctions {
    /** The person's own grades in a module. */
    core_grades_get_module_grades: SiteFunction<{ cmid: number }, CoreGradeRecord[]>;
  }
}

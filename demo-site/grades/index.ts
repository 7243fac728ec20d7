import type { CoreGradesTable } from '../../src/services/grades/grades.contract.ts';
import type { Person } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import { requireModule } from '../courses/contents.ts';
import { coursesOf, enrolmentOf, requireCourse, siteHomeId, teaches } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import { gradeData, gradeOf, itemsOf } from './gradebook.ts';
import { courseGrade, gradesTable, gradeText } from './report.ts';

// Activities put their grades into the gradebook with these.
export { getGrade, setGrade } from './gradebook.ts';

export default feature({
  ...gradeData,

  functions: {
    core_grades_get_module_grades: ({ cmid }, call) => {
      const module = requireModule(call, ({ id }) => id === cmid);
      if (enrolmentOf(call.site, call.user, module.course)?.role !== 'student') {
        return [];
      }
      return gradesTable(call, module.course, call.user).rows.filter((row) => row.cmid === cmid);
    },

    gradereport_user_get_grades_table: ({ courseid, userid }, call) => {
      const table = gradesTable(call, courseid, requireGraded(call, courseid, userid));
      return isOld(call) ? withSpans(table) : table;
    },

    gradereport_user_get_grade_items: ({ courseid, userid }, call) => {
      const { site, user, say } = call;
      const person = requireGraded(call, courseid, userid);
      const isTeacher = teaches(site, user, courseid);
      return itemsOf(site, courseid)
        .filter(({ hidden }) => !hidden || isTeacher)
        .map((item) => {
          const given = gradeOf(site, item, person.id);
          const grade = given?.hidden && !isTeacher ? undefined : given;
          return {
            id: item.id,
            cmid: item.module?.id,
            itemname: say(item.name),
            itemnumber: item.itemnumber,
            outcomeid: item.outcome,
            scaleid: item.scale && item.id,
            gradeformatted: gradeText(item, grade, say),
            gradedategraded: grade?.time,
            gradeislocked: !!grade?.locked,
            gradeisoverridden: !!grade?.overridden,
          };
        });
    },

    gradereport_user_view_grade_report: ({ courseid, userid }, call) => {
      requireGraded(call, courseid, userid);
      return { status: true };
    },

    gradereport_overview_get_course_grades: (_, { site, user }) =>
      coursesOf(site)
        .enrolments.filter(({ userid, role }) => userid === user.id && role === 'student')
        .filter(({ courseid }) => courseid !== siteHomeId)
        .map(({ courseid }) => ({ courseid, grade: courseGrade(site, courseid, user) })),

    gradereport_overview_view_grade_report: () => ({ status: true }),
  },
});

/** The person whose grades are asked for: the caller, or a student of theirs. */
function requireGraded(call: Call, courseid: number, userid: number): Person {
  const { site, user } = call;
  requireCourse(call, courseid);
  const person = site.person(userid) ?? refuse('invalidrecord');
  if (person !== user && !teaches(site, user, courseid)) {
    refuse('nopermissions');
  }
  return enrolmentOf(site, person, courseid) ? person : refuse('notenrolled');
}

const isOld = ({ site }: Call) => Number.parseFloat(site.settings.release) < 4.1;

/** Older sites say how many rows a category spans, instead of how deep each row stands. */
function withSpans(table: CoreGradesTable): CoreGradesTable {
  const { rows } = table;
  return {
    ...table,
    rows: rows.map(({ level = 0, ...row }, index) => {
      const next = rows.findIndex((other, at) => at > index && other.level! <= level);
      const end = next < 0 ? rows.length : next;
      return row.itemtype === 'category' ? { ...row, rowspan: end - index } : row;
    }),
  };
}

import type { CoreReportBuilderSummary } from '../../src/users/reports/report-builder.contract.ts';
import { systemContext } from '../core/contexts.ts';
import { fullName } from '../core/people.ts';
import { refuse, requireById } from '../core/refusal.ts';
import { onEarlierDay } from '../core/school-time.ts';
import { coursesOf } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import { reports, type Report } from './seed.ts';

export default feature({
  name: 'reports',
  seed: ({ now }) => ({ began: now }),

  functions: {
    core_reportbuilder_list_reports: ({ page, perpage }, call) => ({
      reports: mayRead(call)
        ? reports
            .slice(page * perpage, (page + 1) * perpage)
            .map((report) => summaryOf(report, call))
        : [],
    }),

    core_reportbuilder_get_report: ({ reportid, page, perpage }, call) => {
      const { site, say } = call;
      const report = requireReport(call, reportid);
      const rows = report.rows(site);
      return {
        details: {
          ...summaryOf(report, call),
          source: 'core_user\\reportbuilder\\datasource\\users',
          contextid: systemContext,
          modifiedby: fullName(site.personNamed('admin')!),
          settingsdata: {
            cardviewVisibleColumns: report.visible ?? 1,
            cardviewShowFirstTitle: false,
          },
        },
        data: {
          headers: report.headers.map(say),
          rows: rows.slice(page * perpage, (page + 1) * perpage).map((columns) => ({ columns })),
          totalrowcount: rows.length,
        },
      };
    },

    core_reportbuilder_view_report: ({ reportid }, call) => {
      requireReport(call, reportid);
      return { status: true };
    },
  },
});

/** Reports are for those who teach somewhere, and for who looks after the site. */
const mayRead = ({ site, user }: Call): boolean =>
  !!user.admin ||
  coursesOf(site).enrolments.some(({ userid, role }) => userid === user.id && role === 'teacher');

function requireReport(call: Call, id: number): Report {
  const report = requireById(reports, id);
  return mayRead(call) && !report.isRefused ? report : refuse('nopermissions');
}

const summaryOf = (
  { id, name, daysAgo }: Report,
  { data, say }: Call<{ began: number }>,
): CoreReportBuilderSummary => ({
  id,
  name: say(name),
  sourcename: say({ en: 'People', id: 'Orang' }),
  timemodified: onEarlierDay(data.began, daysAgo),
});

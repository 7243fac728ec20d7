/*
 * Answers questions about learners' plans, competencies and ratings from the fixed lists in the
 * seed, and changes nothing in them. Requests about a person's ratings first pass requireLearner,
 * requirePlan or requireParticipant, and only then are levels looked up and turned into records.
 * Both ways into a single competency, by plan and by course, share summaryOf and add their own
 * rating beside it. Ratings become records through ratingRecord, so one threshold decides
 * everywhere what counts as reached. The only state is `began`, from which due dates and the days
 * of evidence are counted.
 */
import type {
  AddonCompetencyActivity,
  AddonCompetencyCompetency,
  AddonCompetencyDetails,
  AddonCompetencyPlan,
  AddonCompetencyRating,
  AddonCompetencyUserCompetencySummary,
} from '../../src/users/competencies/competency.contract.ts';
import { systemContext } from '../core/contexts.ts';
import { html } from '../core/html.ts';
import { type Person } from '../core/people.ts';
import { personRecord } from '../core/person-records.ts';
import { refuse, requireById } from '../core/refusal.ts';
import { dueIn, onEarlierDay } from '../core/school-time.ts';
import { iconOf, isUsable } from '../courses/contents.ts';
import { coursesOf, enrolmentOf, requireCourse, teaches } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import {
  competencies,
  framework,
  isEnough,
  levels,
  plans,
  ratings,
  taught,
  type Competency,
  type Level,
  type Plan,
} from './seed.ts';

export default feature({
  name: 'competencies',
  seed: ({ now }) => ({ began: now }),

  functions: {
    tool_lp_data_for_plans_page: ({ userid }, call) => {
      const person = requireLearner(call, userid);
      // Filters by the person found, not by `userid`, which may be left out and then means the
      // caller.
      return {
        plans: plans.filter((plan) => plan.userid === person.id).map((plan) => record(plan, call)),
      };
    },

    tool_lp_data_for_plan_page: ({ planid }, call) => {
      const plan = requirePlan(call, planid);
      const entries = plan.competencies.map((id) => {
        const { rating } = levelOf(plan.userid, id);
        return {
          competency: competencyRecord(competencyOf(id), call),
          usercompetency: ratingRecord(rating, call),
          usercompetencyplan: plan.final && ratingRecord(plan.final[id], call),
        };
      });
      // In a finished plan the ratings of that day count, even where they are lower than today's.
      // Plan 5 froze competency 4 at 1 and 7 at 2, so one of two is reached, 50%, although
      // competency 4 stands at 3 by now.
      const isReached = ({ usercompetency, usercompetencyplan }: (typeof entries)[0]) =>
        (usercompetencyplan ?? usercompetency).proficiency;
      const { count, reached, percentage } = progress(entries, isReached);
      return {
        plan: record(plan, call),
        competencycount: count,
        proficientcompetencycount: reached,
        proficientcompetencypercentage: percentage,
        proficientcompetencypercentageformatted: `${Math.round(percentage)}%`,
        competencies: entries,
      };
    },

    core_competency_get_in_plan: ({ planid, competencyid }, call) => {
      const plan = requirePlan(call, planid);
      // Has to come before the answer is put together: summaryOf would describe a competency
      // outside the plan just as readily.
      if (!plan.competencies.includes(competencyid)) {
        refuse('invalidrecord');
      }
      // Can't be missing, since requirePlan has already looked up the plan's owner and refuses if
      // there is none.
      const person = call.site.person(plan.userid)!;
      return {
        plan: { id: plan.id, status: plan.status },
        usercompetencysummary: {
          ...summaryOf(person, competencyid, call),
          usercompetencyplan: plan.final && ratingRecord(plan.final[competencyid], call),
        },
      };
    },

    core_competency_get_all_in_course: ({ courseid, userid }, call) => {
      const { site, user } = call;
      const person = requireParticipant(call, courseid, userid);
      const isTeacher = teaches(site, user, courseid);
      const entries = (taught[courseid] ?? []).map(({ competency: id }) => {
        const { competency, comppath } = detailsOf(competencyOf(id), call);
        const usercompetencycourse = courseRating(levelOf(person.id, id), call);
        return { competency, comppath, usercompetencycourse };
      });
      // Counts the ratings of the course, which may differ from those in plans. User 4 reaches 3,
      // 4 and 7 in course 11, so 75%, while plan 1 with the same four competencies comes to 50%,
      // as competency 3 is rated 1 outside the course.
      const { count, reached, percentage } = progress(
        entries,
        (entry) => entry.usercompetencycourse.proficiency,
      );
      const difficult = entries.filter(({ competency }) => !isEnoughForMost(competency.id));
      return {
        cangradecompetencies: isTeacher,
        settings: { pushratingstouserplans: true },
        statistics: {
          canbegradedincourse: enrolmentOf(site, person, courseid)?.role === 'student',
          competencycount: count,
          proficientcompetencycount: reached,
          proficientcompetencypercentage: percentage,
          canmanagecoursecompetencies: isTeacher,
          leastproficientcount: difficult.length,
          leastproficient: difficult.map(({ competency }) => competency),
        },
        competencies: entries,
      };
    },

    core_competency_get_in_course: ({ courseid, competencyid, userid }, call) => {
      const person = requireParticipant(call, courseid, userid);
      // The entry is needed for its activities, too, so a competency that the course doesn't teach
      // is refused rather than answered with an empty list.
      const entry =
        taught[courseid]?.find(({ competency }) => competency === competencyid) ??
        refuse('invalidrecord');
      return {
        coursemodules: activities(entry.modules, call),
        usercompetencysummary: {
          ...summaryOf(person, competencyid, call),
          usercompetencycourse: courseRating(levelOf(person.id, competencyid), call),
        },
      };
    },

    core_competency_get_summary: ({ competencyid }, call) => {
      const { competency, comppath } = detailsOf(competencyOf(competencyid), call);
      return { competency: { competency, comppath }, usercompetency: { userid: call.user.id } };
    },

    core_competency_user_competency_viewed_in_plan: view,
    core_competency_user_competency_plan_viewed: view,
    core_competency_user_competency_viewed_in_course: view,
    core_competency_competency_viewed: view,
  },

  pages: {
    '/admin/tool/lp/competencies.php': ({ say }) => ({
      title: framework.name,
      body: html`<ul>
        ${competencies.map(({ idnumber, name }) => html`<li>${idnumber}: ${say(name)}</li>`)}
      </ul>`,
    }),
  },
});

/**
 * Stands in for all four "viewed" functions: it ignores what they send and keeps no record of the
 * visit.
 */
function view(): { status: boolean } {
  return { status: true };
}

/** The caller, or somebody whom they teach. */
function requireLearner({ site, user }: Call, userid = user.id): Person {
  const person = site.person(userid) ?? refuse('invalidrecord');
  // Both halves must hold in the same course; being a student in one and having the caller teach
  // another isn't enough.
  const isTaught = coursesOf(site).courses.some(
    ({ id }) => enrolmentOf(site, person, id)?.role === 'student' && teaches(site, user, id),
  );
  // Compares objects, not ids, so it relies on the site handing out the same object for a person
  // as for the caller.
  return person === user || user.admin || isTaught ? person : refuse('nopermissions');
}

function requirePlan(call: Call, id: number): Plan {
  const plan = requireById(plans, id);
  requireLearner(call, plan.userid);
  return plan;
}

/**
 * The order decides which error the caller gets: first the course, then the person, then the right
 * to see somebody else, and enrolment last. Admins are spared only the last of these.
 */
function requireParticipant(call: Call, courseid: number, userid = call.user.id): Person {
  const { site, user } = call;
  requireCourse(call, courseid);
  const person = site.person(userid) ?? refuse('invalidrecord');
  if (person !== user && !teaches(site, user, courseid)) {
    refuse('nopermissions');
  }
  return enrolmentOf(site, person, courseid) || user.admin ? person : refuse('notenrolled');
}

const competencyOf = (id: number): Competency => requireById(competencies, id);

/**
 * Somebody without an entry gets a level without a rating, so callers needn't handle a missing
 * one. User 4 has none for competency 5, which therefore counts as not reached.
 */
const levelOf = (userid: number, competency: number): Level =>
  levels.find((level) => level.userid === userid && level.competency === competency) ?? {
    userid,
    competency,
  };

/**
 * Looks at everybody with a level, whatever their course, and at the general rating. Exactly half
 * is not most: competency 4 has ratings 3 and 1, and 1 > 1 fails. With no levels at all, 0 > 0
 * fails as well, so competency 5 counts as difficult.
 */
function isEnoughForMost(competency: number): boolean {
  const known = levels.filter((level) => level.competency === competency);
  return known.filter(({ rating }) => isEnough(rating)).length > known.length / 2;
}

/**
 * An empty list gives 0 percent, where dividing would give NaN. The percentage isn't rounded here.
 */
function progress<Entry>(entries: Entry[], isReached: (entry: Entry) => boolean | undefined) {
  const reached = entries.filter(isReached).length;
  return {
    count: entries.length,
    reached,
    percentage: entries.length ? (100 * reached) / entries.length : 0,
  };
}

/**
 * A plan without a due date answers with 0. The test is for undefined, so that a `due` of 0, the
 * day of the start, still becomes a date.
 */
function record(plan: Plan, { data, say }: Call<{ began: number }>): AddonCompetencyPlan {
  const { id, userid, status, due, template } = plan;
  return {
    id,
    userid,
    status,
    name: say(plan.name),
    description: plan.description && say(plan.description),
    duedate: due === undefined ? 0 : dueIn(data.began, due),
    template: template === undefined ? undefined : { shortname: say(template) },
  };
}

/**
 * 0 is a real rating, the worst one, hence the test for undefined; only a missing rating has an
 * empty name.
 */
const ratingRecord = (rating: number | undefined, { say }: Call): AddonCompetencyRating => ({
  proficiency: isEnough(rating),
  gradename: rating === undefined ? '' : say(ratings[rating]),
});

/**
 * The default applies only when `inCourse` is undefined, so a 0 there would stand.
 */
const courseRating = ({ rating, inCourse = rating }: Level, call: Call) =>
  ratingRecord(inCourse, call);

const competencyRecord = (
  { id, idnumber, name, description }: Competency,
  { say }: Call,
): AddonCompetencyCompetency => ({
  id,
  idnumber,
  shortname: say(name),
  description: description && say(description),
});

function detailsOf(competency: Competency, call: Call): AddonCompetencyDetails {
  const ancestors: { id: number; name: string }[] = [];
  // Climbs from parent to parent and puts each in front, so the topmost comes first: competency 3
  // gives 1, then 2. The parents must not form a circle, or this never ends.
  for (let id = competency.parent; id; id = competencyOf(id).parent) {
    ancestors.unshift({ id, name: call.say(competencyOf(id).name) });
  }
  // Related ones get the short record. Calling detailsOf for them would never end, as 3 and 4 name
  // each other.
  const { related = [] } = competency;
  return {
    competency: competencyRecord(competency, call),
    comppath: {
      framework: { id: framework.id, name: call.say(framework.name) },
      ancestors,
      showlinks: true,
      pluginbaseurl: `${call.site.url}/admin/tool/lp`,
      pagecontextid: systemContext,
    },
    hasrelatedcompetencies: related.length > 0,
    relatedcompetencies: related.map((id) => competencyRecord(competencyOf(id), call)),
  };
}

function summaryOf(
  person: Person,
  competency: number,
  call: Call<{ began: number }>,
): AddonCompetencyUserCompetencySummary {
  const { site, data, say } = call;
  const level = levelOf(person.id, competency);
  // The ids of evidence are just positions from 1, unique within this summary only. The general
  // rating stands here; callers add that of the plan or course.
  return {
    user: personRecord(site, person),
    competency: detailsOf(competencyOf(competency), call),
    usercompetency: { ...ratingRecord(level.rating, call), status: level.review ?? 0 },
    evidence: (level.evidence ?? []).map(
      ({ kind, about, description, by, daysAgo, rating, note }, index) => ({
        id: index + 1,
        descidentifier: kind,
        desca: about && say(about),
        description: description && say(description),
        actionuser: by ? personRecord(site, site.person(by)!) : undefined,
        timemodified: onEarlierDay(data.began, daysAgo),
        gradename: ratingRecord(rating, call).gradename,
        note: note && say(note),
      }),
    ),
  };
}

/**
 * Keeps the order of the site's modules, not that of `ids`, and silently drops ids that no module
 * has.
 */
const activities = (ids: number[], call: Call): AddonCompetencyActivity[] =>
  coursesOf(call.site)
    .modules.filter((module) => ids.includes(module.id) && isUsable(module, call))
    .map((module) => ({
      id: module.id,
      name: call.say(module.name),
      url: `${call.site.url}/mod/${module.modname}/view.php?id=${module.id}`,
      iconurl: iconOf(call.site, module),
    }));

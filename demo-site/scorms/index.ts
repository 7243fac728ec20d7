import { createHash } from 'node:crypto';

import { contextOf, idOfContext } from '../core/contexts.ts';
import { fileUrl } from '../core/files.ts';
import { refuse } from '../core/refusal.ts';
import {
  meetCondition,
  noteView,
  requireActivity,
  requireParticipant,
} from '../courses/activities.ts';
import { addModule, coursesOf, teaches } from '../courses/data.ts';
import type { Module } from '../courses/seed.ts';
import { SPECIAL_CASES } from '../courses/special-cases.ts';
import { feature, type Call } from '../feature.ts';
import { setGrade } from '../grades/index.ts';
import { type Attempt, gradeOf, store, userDataOf } from './attempts.ts';
import { zipOf } from './lessons/zip.ts';
import { packages, packagesSection, seedAttempts, type Package } from './seed.ts';

interface Data {
  attempts: Attempt[];
}

export default feature({
  name: 'scorms',

  seed: (site): Data => {
    const { sections } = coursesOf(site).courses.find(({ id }) => id === SPECIAL_CASES)!;
    const section = sections.push(packagesSection) - 1;
    packages.forEach(({ module }) =>
      addModule(site, { ...module, ...(module.course === SPECIAL_CASES && { section }) }),
    );
    return { attempts: seedAttempts(site.now) };
  },

  functions: {
    mod_scorm_get_scorm: ({ cmid }, call) => {
      const module = requireActivity(call, 'scorm', { cmid });
      const own = packageOf(module);
      const attempts = attemptsOf(module, call);
      const zip = zipOf(own.lesson);
      const { say, site } = call;

      return {
        ...DEFAULTS,
        ...own.settings,
        id: module.instance,
        cmid,
        name: say(module.name),
        warningMessage: own.warning && say(own.warning),
        packageurl: fileUrl(site, {
          contextid: contextOf('module', cmid),
          component: 'mod_scorm',
          area: 'content',
          itemid: createHash('sha1').update(zip).digest().readUInt32BE() >>> 8,
          path: 'package.zip',
        }),
        packagesize: zip.length,
        cansavetrack: own.settings?.cansavetrack ?? !teaches(site, call.user, module.course),
        finalgrade: bestGrade(attempts),
        organizations: own.organizations.map(({ identifier, title }) => ({
          identifier,
          title: say(title),
        })),
        scoes: own.parts.map(({ id, organization, parent, identifier, title, ...part }) => ({
          id,
          organization,
          parent,
          identifier,
          title: say(title),
          scormtype: part.isAsset ? ('asset' as const) : ('sco' as const),
          isvisible: !part.isHidden,
          launch: part.launch,
          prerequisites: part.prerequisites,
        })),
        attempts: attempts.map((attempt) => ({
          num: attempt.num,
          key: attempt.key,
          begun: attempt.begun,
          grade: gradeOf(attempt),
        })),
      };
    },

    mod_scorm_get_scorm_user_data: ({ scormid, attemptkey }, call) => {
      const module = requireActivity(call, 'scorm', { instance: scormid });
      const attempt = attemptsOf(module, call).find(({ key }) => key === attemptkey);

      return { data: userDataOf(packageOf(module), attempt, call.user) };
    },

    mod_scorm_save_tracks: ({ scormid, attemptkey, tracks }, call) => {
      const module = requireActivity(call, 'scorm', { instance: scormid });
      requireParticipant(call, module);
      const own = packageOf(module);
      const partIds = own.parts.map(({ id }) => id);
      if (own.settings?.cansavetrack === false) {
        refuse('nopermissions');
      }
      if (!attemptkey || !tracks.every(({ scoid }) => partIds.includes(scoid))) {
        refuse('invalidparameter');
      }
      const attempts = attemptsOf(module, call);
      const attempt =
        attempts.find(({ key }) => key === attemptkey) ??
        beginAttempt(own, attempts, attemptkey, call);
      store(attempt, tracks, call.now);

      const grade = bestGrade(attemptsOf(module, call));
      if (grade !== undefined && module.grading) {
        setGrade(call.site, { cmid: module.id, person: call.user.id, grade });
      }
      const isDone = own.parts
        .filter(({ launch, isHidden }) => launch && !isHidden)
        .every(({ id }) =>
          /passed|completed/.test(attempt.values[id]?.['cmi.core.lesson_status']?.value ?? ''),
        );
      if (isDone) {
        meetCondition(call, module, 'submit');
      }
      return { num: attempt.num };
    },

    mod_scorm_view_scorm: ({ scormid }, call) =>
      noteView(call, requireActivity(call, 'scorm', { instance: scormid })),

    mod_scorm_view_sco: ({ scormid }, call) => {
      requireActivity(call, 'scorm', { instance: scormid });
      return { status: true };
    },
  },

  files: {
    mod_scorm: ({ contextid, user }, call) => {
      const cmid = idOfContext('module', contextid);
      const module = user && cmid && requireActivity({ ...call, user }, 'scorm', { cmid });

      return module
        ? { filename: 'package.zip', content: zipOf(packageOf(module).lesson) }
        : undefined;
    },
  },
});

/** What most packages are like. */
const DEFAULTS = {
  version: 'SCORM_1.2',
  popup: false,
  width: 100,
  height: 500,
  launch: 0,
  auto: false,
  autocommit: false,
  scormStandard: true,
  skipview: false,
  displaycoursestructure: true,
  displayattemptstatus: true,
  displaytoc: true,
  hidebrowse: false,
  lastattemptlock: false,
  forcenewattempt: false,
  maxattempt: 0,
  grademethod: 'highest' as const,
  maxgrade: 100,
  canviewscores: true,
};

const packageOf = ({ instance }: Module): Package =>
  packages.find(({ module }) => module.instance === instance) ?? refuse('invalidrecord');

const attemptsOf = ({ instance }: Module, { data, user }: Call<Data>) =>
  data.attempts.filter(({ scormid, userid }) => scormid === instance && userid === user.id);

function beginAttempt(
  { module, settings }: Package,
  former: Attempt[],
  key: string,
  { data, user, now }: Call<Data>,
): Attempt {
  if (settings?.maxattempt && former.length >= settings.maxattempt) {
    refuse('noattemptsleft', {
      en: 'You have used all your attempts, on another device perhaps. What you did in this one doesn’t count.',
      id: 'Semua kesempatanmu sudah dipakai, mungkin di perangkat lain. Yang kamu kerjakan di sini tidak dihitung.',
    });
  }
  const num = 1 + (former.at(-1)?.num ?? 0);
  const attempt = { scormid: module.instance, userid: user.id, num, key, begun: now, values: {} };
  data.attempts.push(attempt);

  return attempt;
}

function bestGrade(attempts: Attempt[]): number | undefined {
  const grades = attempts.map(gradeOf).filter((grade) => grade !== undefined);

  return grades.length ? Math.max(...grades) : undefined;
}

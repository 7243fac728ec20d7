import { Translate } from '@/services/lang/translate';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { CoreTimeHelper } from '@/services/time/time-helper';
import type {
  AddonModAssignAttempt,
  AddonModAssignRecord,
  AddonModAssignStatus,
  AddonModAssignSubmission,
} from '../assign.contract';

/** A state in a word, and the colour that goes with it. */
export interface AssignBadge {
  /** A lang key. */
  text: string;
  color: 'success' | 'warning' | 'danger' | 'light';
}

const STATUS_COLORS: Record<string, AssignBadge['color']> = {
  submitted: 'success',
  reopened: 'warning',
  noattempt: 'light',
};
const GRADING_COLORS: Record<string, AssignBadge['color']> = {
  graded: 'success',
  released: 'success',
  gradedfollowupsubmit: 'warning',
};

/** How far somebody is with their work, as the site knows it. */
export function getStatusBadge(
  { teamsubmission, preventsubmissionnotingroup }: AddonModAssignRecord,
  attempt: AddonModAssignAttempt,
  isRemoved = false,
): AssignBadge {
  const { submission, submissiongroup, submissionsenabled } = attempt;
  const isOutsideTeams = teamsubmission && preventsubmissionnotingroup && !submissiongroup;
  if (submission && submission.status !== 'new' && !isRemoved && !isOutsideTeams) {
    return badgeOfStatus(submission.status);
  }
  if (!submissionsenabled) {
    return { text: 'addon.mod_assign.noonlinesubmissions', color: 'light' };
  }

  return {
    text: teamsubmission ? 'addon.mod_assign.nosubmission' : 'addon.mod_assign.noattempt',
    color: 'light',
  };
}

export function badgeOfStatus(status: string): AssignBadge {
  return {
    text: `addon.mod_assign.submissionstatus_${status}`,
    color: STATUS_COLORS[status] ?? 'light',
  };
}

export function getGradingBadge(gradingStatus: string): AssignBadge {
  return {
    text: `addon.mod_assign.gradingstatus_${gradingStatus}`,
    color: GRADING_COLORS[gradingStatus] ?? 'light',
  };
}

/** For a grade that the site doesn't have. */
export function getUnsentGradeBadge({ problem, isBeingSent }: CoreOfflineEntry): AssignBadge {
  if (problem) {
    return { text: 'core.notaccepted', color: 'danger' };
  }

  return {
    text: isBeingSent ? 'core.beingsent' : 'addon.mod_assign.gradenotsynced',
    color: 'warning',
  };
}

/** What was given in the attempt before this one. */
export function getPreviousSubmission({
  previousattempts,
}: AddonModAssignStatus): AddonModAssignSubmission | undefined {
  const last = Math.max(...previousattempts.map(({ attemptnumber }) => attemptnumber));

  return previousattempts.find(({ attemptnumber }) => attemptnumber === last)?.submission;
}

/** How much time is left, or how early or late the work came. */
export interface AssignTiming {
  /** A lang key for what the text is about. */
  label: string;
  /** Absent while a countdown tells it. */
  text?: string;
  kind: 'timeremaining' | 'earlysubmission' | 'latesubmission' | 'overdue';
  /** The end of an attempt against the clock, in seconds. */
  endTime?: number;
}

/** With something unsent, what the site has no longer counts. */
export function getTiming(
  { duedate, timelimit }: AddonModAssignRecord,
  { lastattempt, gradingsummary }: AddonModAssignStatus,
  now: number,
  hasUnsent = false,
): AssignTiming | undefined {
  const { submission, extensionduedate = 0 } = lastattempt ?? {};
  const started = submission?.timestarted;
  const due = Math.max(duedate, extensionduedate);
  const isDuePassed = due > 0 && due <= now;
  const isTimed = !!timelimit && !!started && !isDuePassed;
  if (!due && !isTimed) {
    return undefined;
  }

  if (submission?.status === 'submitted' && !hasUnsent) {
    const early = isTimed
      ? started + timelimit - submission.timemodified
      : due - submission.timemodified;
    const [inTime, late] = isTimed
      ? ['submittedundertime', 'submittedovertime']
      : ['submittedearly', 'submittedlate'];
    return {
      label: 'addon.mod_assign.submissionstatus_submitted',
      text: say(early >= 0 ? inTime : late, early),
      kind: early >= 0 ? 'earlysubmission' : 'latesubmission',
    };
  }
  if (isDuePassed) {
    const isEnabled = lastattempt?.submissionsenabled ?? gradingsummary?.submissionsenabled;
    return {
      label: 'addon.mod_assign.duedate',
      text: say(isEnabled ? 'overdue' : 'duedatereached', now - due),
      kind: 'overdue',
    };
  }

  return {
    label: 'addon.mod_assign.timeremaining',
    kind: 'timeremaining',
    ...(isTimed
      ? { endTime: getEndTime(timelimit, started) }
      : { text: CoreTimeHelper.formatTime(due - now) }),
  };
}

/** When an attempt against the clock ends, in seconds; 0 when none runs. */
export function getEndTime(timelimit: number, timestarted = 0): number {
  return timelimit && timestarted ? timestarted + timelimit : 0;
}

const say = (key: string, seconds: number) =>
  Translate.instant(`addon.mod_assign.${key}`, { $a: CoreTimeHelper.formatTime(seconds) });

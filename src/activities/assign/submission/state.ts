import { CoreFileUploader } from '@/services/files/file-uploader';
import { Translate } from '@/services/lang/translate';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import { isWaitingWorkBeingSent } from '@/services/sync/being-sent';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { CoreTimeHelper } from '@/services/time/time-helper';
import { guessFormer } from '@/ui/item-editor/item-files';
import type {
  AddonModAssignAttempt,
  AddonModAssignPlugin,
  AddonModAssignRecord,
  AddonModAssignStatus,
  AddonModAssignSubmission,
} from '../assign.contract';
import type { SubmissionWork } from '../assign-sync';
import { AddonModAssignSubmissionDelegate, type AssignContents } from '../kinds/kinds';

/** What is known of somebody's work. */
export interface WorkRead {
  assign: AddonModAssignRecord;
  status: AddonModAssignStatus;
  /** What the person did with it on this device, and the site doesn't have yet. */
  unsent?: CoreOfflineEntry<SubmissionWork>;
  /** With which a change goes on with what was sent from here last. */
  editid?: string;
  /** The site's time, in seconds. */
  now: number;
  /** Whether the site has the same as this device, though it was changed there. */
  isSame?: boolean;
}

/** What stands on the page of somebody's work, and what they can do with it. */
export interface WorkState {
  /** What a change builds on. */
  base: SiteChangeBase;
  plugins: AddonModAssignPlugin[];
  contents: AssignContents;
  /** Whether the contents are those of the last attempt, because the new one hasn't begun. */
  isFormer: boolean;
  /** What waits on this device, as long as the site may still take it. */
  waiting?: CoreOfflineEntry<SubmissionWork>;
  /** The newer version on the site, for which somebody has to decide. */
  siteContents?: AssignContents;
  badge?: AssignBadge;
  timing?: AssignTiming;
  /** Whether it comes too late, if it can still come. */
  isTimeUp: boolean;
  canEdit: boolean;
  canSubmit: boolean;
  /** Whether there is something to go on with, on the site or waiting on this device. */
  hasWork: boolean;
  /** Since when nobody can hand in any more, in seconds. */
  closedSince?: number;
}

export function getWorkState(read: WorkRead): WorkState {
  const { assign, status, unsent, editid = '', now, isSame } = read;
  const { lastattempt: attempt } = status;
  const { submission, canedit = false, cansubmit = false } = attempt ?? {};
  // Once the site takes nothing more, only what it has counts.
  const waiting = unsent && canArrive(unsent.data, attempt) ? unsent : undefined;
  const { data, files, problem } = waiting ?? {};
  const previous = getPreviousSubmission(status);
  const isFormer = submission?.status === 'reopened' && !!previous && !data;
  const plugins = submission?.plugins ?? assign.submissionplugins;
  const onSite = AddonModAssignSubmissionDelegate.getContents(
    isFormer ? previous!.plugins : plugins,
  );
  const { timemodified = 0 } = submission ?? {};
  const isChanged = timemodified > (data?.begunOn ?? data?.timemodified ?? 0);
  const siteContents = data && isChanged && problem !== null && !isSame ? onSite : undefined;
  const timing = getTiming(assign, status, now, !!data);
  const canEdit = canedit && (!data?.isHandedIn || problem !== null);
  const isWritten = !!data?.plugindata && assign.submissiondrafts && canEdit;
  const isOnSite = submission?.status === 'draft' || submission?.status === 'submitted';

  return {
    base: { timemodified, editid },
    plugins,
    contents: data?.isRemoved
      ? {}
      : data?.plugindata
        ? AddonModAssignSubmissionDelegate.getUnsentContents(plugins, data.plugindata, files)
        : onSite,
    isFormer,
    waiting,
    siteContents,
    badge:
      waiting && !data?.isRemoved
        ? getUnsentBadge(waiting)
        : attempt && getStatusBadge(assign, attempt, data?.isRemoved),
    timing,
    isTimeUp: timing?.kind === 'overdue' || (timing?.endTime ?? Infinity) <= now,
    canEdit,
    canSubmit: !siteContents && !data?.isHandedIn && !data?.isRemoved && (cansubmit || isWritten),
    hasWork: data ? !data.isRemoved : isOnSite,
    closedSince: getClosing(assign, attempt, now),
  };
}

/** What waits, as it takes the place of a newer version on the site. Files that came there since stay, where there is room. */
export function replaceNewer({
  waiting,
  siteContents = {},
  base: { timemodified },
  plugins,
}: WorkState): Pick<CoreOfflineEntry<SubmissionWork>, 'data' | 'files'> {
  const { data, files } = waiting!;
  const { begunOn = data.timemodified, filesField } = data;
  const onSite = Object.values(siteContents).flatMap((content) => content.files);
  const { formerFiles = guessFormer({ files: onSite, timemodified }, begunOn) } = data;
  const together = CoreFileUploader.joinFileLists(formerFiles, files, onSite);
  // Else the site would refuse for ever what somebody has decided on.
  const haveRoom = plugins.every(
    ({ maxfiles = -1 }) => maxfiles < 0 || together.length <= maxfiles,
  );

  return {
    data: { ...data, timemodified, begunOn, formerFiles: onSite },
    files: filesField && haveRoom ? together : files,
  };
}

/** What is only to be handed in needs less than what is to be changed. */
function canArrive(work: SubmissionWork, attempt?: AddonModAssignAttempt): boolean {
  const isChange = !!work.plugindata || !!work.isRemoved;

  return !attempt || attempt.canedit || (attempt.cansubmit && !isChange);
}

/** Some people get more time. Whoever has handed in doesn't mind. */
function getClosing(
  { cutoffdate }: AddonModAssignRecord,
  attempt: AddonModAssignAttempt | undefined,
  now: number,
): number | undefined {
  const closing = cutoffdate && Math.max(cutoffdate, attempt?.extensionduedate ?? 0);
  const isOver = !!closing && closing <= now;

  return isOver && !attempt?.canedit && attempt?.submission?.status !== 'submitted'
    ? closing
    : undefined;
}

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
function getStatusBadge(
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

/** For what the site doesn't have. */
function getUnsentBadge(
  { problem, isBeingSent }: CoreOfflineEntry,
  waitingText = 'core.notsent',
): AssignBadge {
  if (problem) {
    return { text: 'core.notaccepted', color: 'danger' };
  }

  return {
    // It may leave while it shows.
    get text() {
      return isBeingSent || isWaitingWorkBeingSent() ? 'core.beingsent' : waitingText;
    },
    color: 'warning',
  };
}

export const getUnsentGradeBadge = (entry: CoreOfflineEntry): AssignBadge =>
  getUnsentBadge(entry, 'addon.mod_assign.gradenotsynced');

/** How far the grade is. Work that was changed since it was given needs another one. */
export function getStateOfGrade(
  { markingworkflow }: AddonModAssignRecord,
  { lastattempt, feedback }: AddonModAssignStatus,
  unsentGrade?: CoreOfflineEntry,
): AssignBadge | undefined {
  const { submission, gradingstatus = '' } = lastattempt ?? {};
  const isBegun = !!submission && submission.status !== 'new';
  if (unsentGrade) {
    return getUnsentGradeBadge(unsentGrade);
  }
  if (!lastattempt || !(isBegun || feedback)) {
    return undefined;
  }
  const isOld =
    gradingstatus === 'graded' &&
    !markingworkflow &&
    (feedback?.gradeddate ?? Infinity) < (submission?.timemodified ?? 0);

  return getGradingBadge(isOld ? 'gradedfollowupsubmit' : gradingstatus);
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
  assign: AddonModAssignRecord,
  { lastattempt, gradingsummary }: AddonModAssignStatus,
  now: number,
  hasUnsent = false,
): AssignTiming | undefined {
  const { duedate, timelimit } = assign;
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
    const isEnabled =
      !getClosing(assign, lastattempt, now) &&
      (lastattempt?.submissionsenabled ?? gradingsummary?.submissionsenabled);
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

/** Whether somebody's time begins once they write. What was written before there was a limit can be changed without one. */
export const startsClock = (
  { timelimit }: Pick<AddonModAssignRecord, 'timelimit'>,
  submission?: Pick<AddonModAssignSubmission, 'status' | 'timestarted'>,
): boolean =>
  !!timelimit &&
  !submission?.timestarted &&
  ['new', 'reopened'].includes(submission?.status ?? 'new');

/** When an attempt against the clock ends, in seconds; 0 when none runs. */
export function getEndTime(timelimit: number, timestarted = 0): number {
  return timelimit && timestarted ? timestarted + timelimit : 0;
}

const say = (key: string, seconds: number) =>
  Translate.instant(`addon.mod_assign.${key}`, { $a: CoreTimeHelper.formatTime(seconds) });

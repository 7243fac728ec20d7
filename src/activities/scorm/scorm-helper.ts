import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { getUnsentAttempt, SCORM_ATTEMPT, withTracks } from './attempt-work';
import { arePrerequisitesMet } from './prerequisites';
import type { ScormMode } from './run-time/data-model';
import type {
  AddonModScormSco,
  AddonModScormSiteAttempt,
  AddonModScormSiteUserData,
} from './scorm.contract';
import { AddonModScorm, type AddonModScormRecord } from './scorm-service';

export interface AddonModScormAttempt extends AddonModScormSiteAttempt {
  /** Whether some of it waits on this device. */
  isUnsent: boolean;
  /** Why the site has refused that. */
  problem?: string | null;
}

/** An entry of the table of contents. */
export interface AddonModScormTocEntry extends Pick<
  AddonModScormSco,
  'id' | 'title' | 'isvisible' | 'launch' | 'scormtype'
> {
  /** Whether what has to be done first is done. */
  prereq: boolean;
  /** How deep it lies, from 0. */
  level: number;
  /** "passed", "completed", "failed", "incomplete", "browsed" or "not attempted". */
  status: string;
  icon?: { icon: string; description: string };
  scoreraw?: string;
}

/** What people are about to do. */
export interface AddonModScormPlan {
  mode: ScormMode;
  /** The attempt that they go on with or look at; absent when a new one begins. */
  attempt?: AddonModScormAttempt;
}

const DONE = ['passed', 'completed', 'failed'];
const ICONS: Record<string, AddonModScormTocEntry['icon']> = {
  passed: { icon: 'fas-circle-check', description: 'addon.mod_scorm.passed' },
  completed: { icon: 'fas-circle-check', description: 'addon.mod_scorm.completed' },
  failed: { icon: 'fas-circle-xmark', description: 'addon.mod_scorm.failed' },
  incomplete: { icon: 'fas-circle-half-stroke', description: 'addon.mod_scorm.incomplete' },
  browsed: { icon: 'fas-eye', description: 'addon.mod_scorm.browsed' },
  'not attempted': { icon: 'far-circle', description: 'addon.mod_scorm.notattempted' },
};
const LOCKED = { icon: 'fas-lock', description: 'addon.mod_scorm.locked' };

/** What people can do with a package: what waits on this device lies over what the site has. */
@Injectable({ providedIn: 'root' })
export class AddonModScormHelperProvider {
  /** A package with the person's attempts, also those that were begun here and that the site doesn't know yet. */
  async getPackage(
    cmId: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<{ scorm: AddonModScormRecord; attempts: AddonModScormAttempt[] }> {
    const { siteId = CoreSites.getCurrentSiteId() } = options;
    // In this order: what is sent meanwhile is on the site then.
    const unsent = (await CoreOfflineSend.getEntries(SCORM_ATTEMPT, siteId))
      .map(({ data, problem }) => ({ ...data, problem }))
      .filter((data) => data.cmId === cmId);
    const scorm = await AddonModScorm.getScorm(cmId, options);
    const known = scorm.attempts.map((attempt) => {
      const waiting = unsent.find(({ key }) => key === attempt.key);
      return { ...attempt, isUnsent: !!waiting, problem: waiting?.problem };
    });
    // The site may have got others since they were begun.
    const last = known.at(-1)?.num ?? 0;
    const begunHere = unsent
      .filter(({ key }) => !known.some((attempt) => attempt.key === key))
      .map(({ key, begun, problem }, index) => ({
        key,
        begun,
        problem,
        num: last + 1 + index,
        isUnsent: true,
      }));

    return { scorm, attempts: [...known, ...begunHere] };
  }

  /**
   * What the parts know of an attempt when they begin; without one, of a new one. Fails when that can't be read: whoever
   * played then would save over it.
   */
  async getUserData(
    { id, cmid, attempts }: Pick<AddonModScormRecord, 'id' | 'cmid' | 'attempts'>,
    key?: string,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<AddonModScormSiteUserData[]> {
    const { siteId = CoreSites.getCurrentSiteId() } = options;
    // In this order, too.
    const unsent = key ? await getUnsentAttempt(siteId, key) : undefined;
    const data = await AddonModScorm.getScormUserData(cmid, id, key, options).catch((error) => {
      const isNew = !!unsent && !attempts.some((attempt) => attempt.key === key);
      return isNew
        ? AddonModScorm.getScormUserData(cmid, id, undefined, options)
        : Promise.reject(error);
    });

    return withTracks(data, unsent?.data.tracks ?? []);
  }

  /** The contents of an organisation of the package; without one that it has, of the first. */
  getToc(
    {
      scoes,
      organizations,
      cansavetrack,
    }: Pick<AddonModScormRecord, 'scoes' | 'organizations' | 'cansavetrack'>,
    data: AddonModScormSiteUserData[],
    wanted?: string,
  ): AddonModScormTocEntry[] {
    const organization = (
      organizations.find(({ identifier }) => identifier === wanted) ?? organizations.at(0)
    )?.identifier;
    const values = new Map(data.map(({ scoid, userdata }) => [scoid, userdata]));
    const byName = new Map(scoes.map((sco) => [sco.identifier, sco]));
    const statusOf = ({ id }: AddonModScormSco) =>
      values.get(id)?.['cmi.core.lesson_status'] || 'not attempted';
    const getStatus = (name: string) => {
      const sco = byName.get(name);
      return sco && statusOf(sco);
    };

    return scoes
      .filter((sco) => !organization || sco.organization === organization)
      .map((sco) => {
        const { id, title, isvisible, launch, scormtype, prerequisites = '' } = sco;
        // Where nothing is kept, nothing is ever done.
        const prereq = !cansavetrack || arePrerequisitesMet(prerequisites, getStatus);
        const status = statusOf(sco);

        return {
          id,
          title,
          isvisible,
          launch,
          scormtype,
          prereq,
          level: levelOf(sco, byName),
          status,
          icon: launch ? (prereq ? ICONS[status] : LOCKED) : undefined,
          scoreraw: values.get(id)?.['cmi.core.score.raw'] || undefined,
        };
      });
  }

  /** Whether people can open it now. */
  canOpen({ isvisible, prereq, launch }: AddonModScormTocEntry): boolean {
    return isvisible && prereq && !!launch;
  }

  getScoFromToc(toc: AddonModScormTocEntry[], scoId?: number): AddonModScormTocEntry | undefined {
    return toc.find((entry) => entry.id === scoId && this.canOpen(entry));
  }

  /** The entry to begin with: where somebody has stopped, else the first that isn't done, else the first. */
  getFirstSco(toc: AddonModScormTocEntry[], mode: ScormMode): AddonModScormTocEntry | undefined {
    const open = toc.filter((entry) => this.canOpen(entry));
    const left = mode === 'normal' ? open.filter(({ status }) => !DONE.includes(status)) : [];

    return left.find(({ status }) => status === 'incomplete') ?? left[0] ?? open[0];
  }

  getNextScoFromToc(
    toc: AddonModScormTocEntry[],
    scoId: number,
  ): AddonModScormTocEntry | undefined {
    const place = toc.findIndex(({ id }) => id === scoId);

    return toc.slice(place + 1).find((entry) => this.canOpen(entry));
  }

  getPreviousScoFromToc(
    toc: AddonModScormTocEntry[],
    scoId: number,
  ): AddonModScormTocEntry | undefined {
    const place = toc.findIndex(({ id }) => id === scoId);

    return toc.slice(0, Math.max(0, place)).findLast((entry) => this.canOpen(entry));
  }

  /** Whether something is left to do in an attempt with these contents. */
  isAttemptIncomplete(toc: AddonModScormTocEntry[]): boolean {
    return toc.some(
      ({ isvisible, launch, status }) => isvisible && !!launch && !DONE.includes(status),
    );
  }

  /** How many attempts people may still begin or go on with; nothing when there is no limit. */
  countAttemptsLeft(
    { maxattempt }: Pick<AddonModScormRecord, 'maxattempt'>,
    attempts: AddonModScormAttempt[],
    isLastIncomplete: boolean,
  ): number | undefined {
    return maxattempt
      ? Math.max(0, maxattempt - attempts.length + Number(isLastIncomplete))
      : undefined;
  }

  /**
   * Which attempt people play, and how: the first rule that fits decides. An address may name one by its key; a key that
   * nobody knows stands for a new one. `isIncomplete` is about the one named, else about the last.
   */
  determineAttemptAndMode(
    scorm: Pick<AddonModScormRecord, 'maxattempt' | 'forcenewattempt'>,
    attempts: AddonModScormAttempt[],
    isIncomplete: boolean,
    { mode, newAttempt, key }: { mode?: ScormMode; newAttempt?: boolean; key?: string },
  ): AddonModScormPlan {
    const named = attempts.find((other) => other.key === key);
    const attempt = named ?? attempts.at(-1);
    const isNewWanted = key ? !named : newAttempt || scorm.forcenewattempt;
    const canBegin = this.countAttemptsLeft(scorm, attempts, isIncomplete) !== 0;
    const rules: [fits: boolean, AddonModScormPlan][] = [
      [mode === 'browse', { mode: 'browse', attempt }],
      [!attempt, { mode: 'normal' }],
      // Also when a new one is wanted: another device may have begun it meanwhile.
      [isIncomplete, { mode: 'normal', attempt }],
      [mode !== 'review' && !!isNewWanted && canBegin, { mode: 'normal' }],
      // This changes nothing.
      [true, { mode: 'review', attempt }],
    ];

    return rules.find(([fits]) => fits)![1];
  }
}

export const AddonModScormHelper = makeSingleton(AddonModScormHelperProvider);

function levelOf(sco: AddonModScormSco, byName: Map<string, AddonModScormSco>): number {
  const headings = new Set<AddonModScormSco>();
  for (let above = byName.get(sco.parent ?? ''); above && !headings.has(above);) {
    headings.add(above);
    above = byName.get(above.parent ?? '');
  }

  return headings.size;
}

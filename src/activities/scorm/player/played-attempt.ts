import { signal } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { CoreError } from '@/services/errors/errors';
import { DownloadStatus } from '@/services/files/download-status';
import { Translate } from '@/services/lang/translate';
import type { CorePackage } from '@/services/packages/package-host';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { strategyToGoOn } from '@/services/sync/patience';
import { getUnsentAttempt, type ScormAttemptPlace } from '../attempt-work';
import type { ScormMode } from '../run-time/data-model';
import type { ScormPart, ScormRun } from '../run-time/run';
import {
  type AddonModScormAttempt,
  AddonModScormHelper,
  type AddonModScormPlan,
  type AddonModScormTocEntry,
} from '../scorm-helper';
import { AddonModScorm, type AddonModScormRecord } from '../scorm-service';
import { AddonModScormSync } from '../scorm-sync';
import { makeStartPage, START_PAGE } from './start-page';

/** What the address of the player says. */
export interface WantedAttempt {
  cmId: number;
  courseId: number;
  mode?: ScormMode;
  /** The key of the attempt. A new one begins when nobody knows it yet. */
  attemptKey?: string;
  organizationId?: string;
  scoId?: number;
}

/** An attempt at a package while somebody plays it, or looks at it. */
export class PlayedAttempt {
  readonly toc = signal<AddonModScormTocEntry[]>([]);
  /** The part that is shown. */
  readonly current = signal<AddonModScormTocEntry | undefined>(undefined);
  /** Why the site doesn't take what is done here. */
  readonly problem = signal('');

  scorm!: AddonModScormRecord;
  mode: ScormMode = 'normal';
  /** The number of an earlier attempt that is gone on with. */
  continued?: number;

  private attempts: AddonModScormAttempt[] = [];
  private readingStrategy?: CoreSitesReadingStrategy;
  private place!: ScormAttemptPlace;

  constructor(
    private readonly siteId: string,
    private readonly wanted: WantedAttempt,
  ) {}

  /** Fails at once where the package's files are neither on this device nor to be had. */
  async requireFiles(): Promise<void> {
    if (CoreNetwork.isOnline()) {
      return;
    }
    const { siteId, wanted } = this;
    const scorm = await AddonModScorm.getScorm(wanted.cmId, { siteId });
    const status = await AddonModScorm.getFilesStatus(scorm, siteId);
    if (status === DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED) {
      throw new CoreError(Translate.instant('addon.mod_scorm.needsconnection'));
    }
  }

  /** Reads what there is of the package. Another device may have been there, so the site is asked. */
  async read(): Promise<void> {
    const { siteId, wanted } = this;
    const ask = (readingStrategy: CoreSitesReadingStrategy) =>
      AddonModScormHelper.getPackage(wanted.cmId, { siteId, readingStrategy });
    this.readingStrategy = await strategyToGoOn(ask);
    const { scorm, attempts } = await ask(this.readingStrategy);
    // Links lead here past the activity's own screen.
    if (scorm.warningMessage) {
      throw new CoreError(scorm.warningMessage);
    }
    if (!AddonModScorm.isSupported(scorm)) {
      throw new CoreError(Translate.instant('addon.mod_scorm.onlyonsite'));
    }
    this.scorm = scorm;
    this.attempts = attempts;
  }

  /** Decides which attempt is played and with which part it begins. Answers what to show; nothing when there is nothing. */
  async begin(): Promise<CorePackage | undefined> {
    const { scorm, attempts, siteId, wanted, readingStrategy } = this;
    const options = { siteId, readingStrategy };
    const { mode, attempt } = await this.choose(options);
    const data = await AddonModScormHelper.getUserData(scorm, attempt?.key, options);
    const toc = this.listContents(data);
    const first =
      (!attempt && AddonModScormHelper.getScoFromToc(toc, scorm.launch)) ||
      AddonModScormHelper.getScoFromToc(toc, wanted.scoId) ||
      AddonModScormHelper.getFirstSco(toc, mode);

    const last = attempts.at(-1)?.num ?? 0;
    this.mode = mode;
    this.continued = attempt && attempt.num < last ? attempt.num : undefined;
    this.place = {
      cmId: wanted.cmId,
      scormId: scorm.id,
      key: attempt?.key ?? wanted.attemptKey ?? crypto.randomUUID(),
      num: attempt?.num ?? last + 1,
      begun: attempt?.begun ?? Math.floor(Date.now() / 1000),
    };
    this.toc.set(toc);
    this.current.set(first);
    if (!first) {
      return undefined;
    }
    const run: ScormRun = {
      scorm,
      userData: Object.fromEntries(data.map(({ scoid, ...part }) => [scoid, part])),
      mode,
      // Whoever only looks begins no attempt.
      canSaveTracks: scorm.cansavetrack && (!!attempt || mode === 'normal'),
      part: partOf(first),
    };

    return {
      files: new Map([[START_PAGE, await makeStartPage()]]),
      unpacked: await AddonModScorm.openFiles(scorm, siteId),
      start: START_PAGE,
      data: run,
      owner: { kind: 'mod_scorm', target: this.place },
    };
  }

  /** A new attempt counts from here on, also when nothing is done in it. */
  async noteStart(): Promise<void> {
    const { key, begun } = this.place;
    if (this.mode === 'normal' && !this.attempts.some((attempt) => attempt.key === key)) {
      await this.save(this.current()!.id, 'x.start.time', String(begun));
    }
  }

  /** What another part needs to be shown. */
  open(entry: AddonModScormTocEntry): ScormPart {
    this.current.set(entry);

    return partOf(entry);
  }

  /** The part that follows the one shown, or comes before it. */
  findBeside(direction: 'next' | 'previous'): AddonModScormTocEntry | undefined {
    const id = this.current()?.id ?? 0;

    return direction === 'next'
      ? AddonModScormHelper.getNextScoFromToc(this.toc(), id)
      : AddonModScormHelper.getPreviousScoFromToc(this.toc(), id);
  }

  /** Shows what was done since. What the site has was read at the beginning. */
  async refreshToc(): Promise<void> {
    const data = await AddonModScormHelper.getUserData(this.scorm, this.place.key, {
      siteId: this.siteId,
      readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
    });
    this.toc.set(this.listContents(data));
    const unsent = await getUnsentAttempt(this.siteId, this.place.key);
    this.problem.set(unsent?.problem ?? '');
  }

  /** A plain page says nothing of itself: whoever has opened it is done with it. */
  async completeAsset({ id, scormtype, status }: AddonModScormTocEntry): Promise<void> {
    const isKept = this.scorm.cansavetrack && this.mode === 'normal';
    if (scormtype === 'asset' && status !== 'completed' && isKept) {
      await this.save(id, 'cmi.core.lesson_status', 'completed');
      await this.refreshToc();
    }
  }

  private async choose(options: CoreSitesCommonWSOptions): Promise<AddonModScormPlan> {
    const { scorm, attempts } = this;
    const { attemptKey: key, mode } = this.wanted;
    const meant = attempts.find((attempt) => attempt.key === key) ?? attempts.at(-1);
    const data = meant && (await AddonModScormHelper.getUserData(scorm, meant.key, options));
    const isIncomplete = !!data && AddonModScormHelper.isAttemptIncomplete(this.listContents(data));
    const left = AddonModScormHelper.countAttemptsLeft(scorm, attempts, isIncomplete);
    if (left === 0 && scorm.lastattemptlock) {
      throw new CoreError(Translate.instant('addon.mod_scorm.exceededmaxattempts'));
    }

    return AddonModScormHelper.determineAttemptAndMode(scorm, attempts, isIncomplete, {
      mode,
      key,
    });
  }

  private async save(scoid: number, element: string, value: string): Promise<void> {
    if (this.scorm.cansavetrack) {
      const track = { scoid, element, value, time: Date.now() };
      await AddonModScormSync.saveTracks(this.siteId, this.place, [track]);
    }
  }

  private listContents(
    data: Awaited<ReturnType<typeof AddonModScormHelper.getUserData>>,
  ): AddonModScormTocEntry[] {
    return AddonModScormHelper.getToc(this.scorm, data, this.wanted.organizationId);
  }
}

const partOf = ({ id, launch }: AddonModScormTocEntry): ScormPart => ({
  scoId: id,
  launch: launch!,
});

import { CoreNetwork } from '@/platform/network';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreSilentError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import {
  CoreOfflineSend,
  type CoreSendOutcome,
  type CoreSendResult,
  type CoreToSend,
} from '@/services/sync/offline-send';
import { followersOf } from '@/services/sync/followers';
import { deleteItem, deletionOf, restoreItem } from '@/services/sync/item-deletion';
import type { CoreAnyOfflineWork, CoreOfflineWork } from '@/services/sync/offline-work';
import { endsSoon } from '@/services/sync/patience';
import { showSending } from '@/services/sync/show-sending';
import {
  CoreSyncBaseProvider,
  type CoreSyncResult,
  type CoreUnsentWork,
} from '@/services/sync/sync-base';
import { escapeMarkup } from '@/services/text/typed-text';
import { CoreUtils } from '@/services/util/utils';
import type { CoreActivityProvider } from './activity-provider';
import { checkCompletion } from './completion';
import { COURSE_SYNCED } from './completion-events';
import { readModule, readModuleByInstance } from './modules';
import { sectionsKey } from './sections';
import { updateTaskLists } from './task-lists';

declare global {
  interface CoreEventsData {
    /** Something that a person did in an activity was sent, stored, refused or given up. */
    activity_work_changed: {
      modName: string;
      /** The activity's own id. */
      instance: number;
      siteId: string;
    };
  }
}

const { CACHE_FIRST } = CoreSitesReadingStrategy;

export const ACTIVITY_WORK_CHANGED = 'activity_work_changed';

/** What a person wants to have saved in an activity. */
export interface CoreActivityWork<Data> extends Omit<
  CoreToSend<Data>,
  'siteId' | 'group' | 'onNews'
> {
  /** The activity's own id. */
  instance: number;
  siteId?: string;
}

/**
 * Sends the work that people do in one type of activity, at once or later. Unsent work belongs to the activity's own id
 * (`instance`), and so do the marks of `CoreSync` that keep the synchronisation away.
 *
 *     export const AddonModChoiceSync = new CoreActivitySync(AddonModChoice, [CHOICE_ANSWER]);
 *
 * Whatever becomes of that work, the stored answers expire, the completion of the activity is looked up for all who show
 * it, and `ACTIVITY_WORK_CHANGED` tells the activity's screens to read again.
 */
export class CoreActivitySync extends CoreSyncBaseProvider {
  readonly works: CoreAnyOfflineWork[];

  /** Whose site has kept silent to the last step, by site and activity: nobody waits anew at each one. */
  private readonly silent = new Set<string>();

  constructor(
    /** The activity's service, whose stored answers expire with what is sent. */
    readonly provider: CoreActivityProvider,
    /** The kinds of work that people do in these activities. Deletions belong to what they delete. */
    works: CoreAnyOfflineWork[],
  ) {
    super(provider);
    this.works = works.flatMap((work) => (work.deletion ? [work, deletionOf(work)] : work));
  }

  get modName(): string {
    return this.provider.modName;
  }

  // For screens.

  /**
   * Saves what is in a form: the person sees that it is being sent, that the site refuses it, or that it waits on this
   * device. Answers nothing when it wasn't saved: the form then keeps its content. `noteFailure` hears why, for forms that
   * tell it beside their fields. It answers true where nothing else has to tell it.
   */
  async save<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    toSave: CoreActivityWork<Data>,
    noteFailure?: (error: unknown) => boolean | void,
  ): Promise<CoreSendResult<Answer> | undefined> {
    const { siteId = CoreSites.getCurrentSiteId() } = toSave;
    // It is stored before the message shows: somebody may close the page at once.
    const sending = this.send(work, toSave).catch((error) => {
      throw noteFailure?.(error) === true ? new CoreSilentError('The form tells it') : error;
    });
    const result = await showSending(sending);
    if (result?.state === 'sent') {
      CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: this.modName }, siteId);
    }

    return result;
  }

  /** The same without a word, for what saves by itself. Fails when the site refuses it, or nothing can be stored. */
  async send<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    toSave: CoreActivityWork<Data>,
  ): Promise<CoreSendResult<Answer>> {
    const { instance, siteId = CoreSites.getCurrentSiteId(), ...toSend } = toSave;
    const result = await CoreOfflineSend.run(work, {
      ...toSend,
      siteId,
      group: String(instance),
      canSend: (toSend.canSend ?? true) && !(await this.hasToFollow(work, siteId, toSave)),
      onNews: (outcome) => this.hearNews(instance, siteId, outcome),
    });
    if (result.state === 'sent') {
      // The site has answered, whatever becomes of the connection now.
      const expiring = CoreUtils.ignoreErrors(this.invalidate(String(instance), siteId));
      // What shows by itself needs no new answer first.
      if (work.updateAnswers || !(await endsSoon(expiring))) {
        void expiring.then(() => this.announce(instance, siteId));
      }
    }
    this.announce(instance, siteId);

    return result;
  }

  /** Asks, and then deletes an item, also one that the site doesn't have yet. Answers whether it is gone, or will be. */
  async delete(
    work: CoreAnyOfflineWork,
    { instance, id, title }: { instance: number; id: string; title?: string },
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    const isSure = title
      ? CoreDomUtils.showDeleteConfirm('core.confirmdeleteitem', { $a: escapeMarkup(title) })
      : CoreDomUtils.showDeleteConfirm();
    if (!(await CoreUtils.promiseWorks(isSure))) {
      return false;
    }
    const result = await deleteItem(
      work,
      { siteId, id, title },
      (deletion, toSend) => this.save(deletion, { ...toSend, instance }),
      (outcome) => this.hearNews(instance, siteId, outcome),
    );
    // What is given up is sent nowhere that would tell.
    this.announce(instance, siteId);

    return !!result;
  }

  /** Keeps an item whose deletion waits. */
  async restore(
    work: CoreAnyOfflineWork,
    { instance, id }: { instance: number; id: string },
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await restoreItem(work, siteId, id);
    this.announce(instance, siteId);
  }

  /** What waits on this device for an activity, in the order in which it was done. */
  getUnsent(instance: number, siteId = CoreSites.getCurrentSiteId()): Promise<CoreUnsentWork[]> {
    return this.getUnsentWork(instance, siteId, this.works);
  }

  /** Gives up something that waits, with all that could only follow it, or `deletes` it: see `CoreOfflineSend.discard`. */
  async discard(
    instance: number,
    unsent: CoreUnsentWork,
    siteId: string,
    deletes = false,
  ): Promise<void> {
    const following = followersOf(unsent, await this.getUnsent(instance, siteId));
    // The last one goes first: whatever interrupts this, nothing is left that could be sent without the rest.
    for (const { work, entry } of [unsent, ...following].reverse()) {
      const onNews = (outcome: CoreSendOutcome) => this.hearNews(instance, siteId, outcome);
      await CoreOfflineSend.discard(work, siteId, entry.id, onNews, deletes);
    }
    this.announce(instance, siteId);
  }

  /** Whether the site still takes what somebody has begun and never saved. Until the site says otherwise, it does. */
  async canSave<Data>(
    instance: number,
    work: CoreOfflineWork<Data>,
    begun: { id: string; data: Data },
    options: CoreSitesCommonWSOptions & { siteId: string },
  ): Promise<boolean> {
    if (!work.canSave) {
      return true;
    }
    try {
      const site = await CoreSites.getSite(options.siteId);
      const { id } = await readModuleByInstance(site, instance, this.modName, {
        strategy: CACHE_FIRST,
      });

      return await work.canSave(begun, id, options);
    } catch (error) {
      return !CoreUtils.isWebServiceError(error);
    }
  }

  /**
   * For whoever goes on with something: what waits from the last time goes first. Answers whether the site may have more now than
   * it had before. While it keeps silent, that goes on beside them.
   */
  async syncFirst(instance: number, siteId: string): Promise<boolean> {
    if (!CoreNetwork.isOnline() || !(await this.getUnsent(instance, siteId)).length) {
      return false;
    }
    // Nobody waits anew for a site that has kept silent to the last one.
    await this.waitForSync(instance, siteId);

    return !this.isSyncing(instance, siteId) && endsSoon(this.syncActivity(instance, siteId, true));
  }

  /** For when somebody has left what `CoreSync` kept the synchronisation away from: sends what still waits. */
  async syncUnsent(instance: number, siteId: string): Promise<void> {
    if ((await this.getUnsent(instance, siteId)).length) {
      await CoreUtils.ignoreErrors(this.syncActivity(instance, siteId));
    }
  }

  // The synchronisation: `lazyCronHandler` runs it for each account.

  getInterval(): number {
    return this.syncInterval;
  }

  async execute(siteId: string, force = false): Promise<void> {
    await this.syncAll(siteId, this.works, (id) => this.syncActivity(Number(id), siteId, force));
  }

  /** Sends what waits for an activity; with `force` also what the site has refused before. */
  async syncActivity(
    instance: number,
    siteId = CoreSites.getCurrentSiteId(),
    force = false,
  ): Promise<CoreSyncResult> {
    const result = await this.syncItem(instance, siteId, this.works, force);
    if (result.updated || result.warnings.length) {
      const reasons = (await this.getUnsent(instance, siteId)).map(({ entry }) => entry.problem);
      // What still waits tells itself why.
      const warnings = result.warnings.filter((warning) => !reasons.includes(warning));
      if (warnings.length && siteId === CoreSites.getCurrentSiteId()) {
        void CoreToasts.show({ message: warnings.join(' ') });
      }
      this.announce(instance, siteId);
    }

    return result;
  }

  /** For whatever shows that the site has news of an activity: stored answers expire, and its completion is looked up. */
  override async invalidate(id: string, siteId: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    // Also when the site doesn't show the activity any more.
    const { id: cmId, course } = await readModuleByInstance(site, Number(id), this.modName, {
      strategy: CACHE_FIRST,
    });
    // As it was before, unless nobody has looked at it.
    const { completiondata } = await readModule(site, cmId, { strategy: CACHE_FIRST });
    await Promise.all([
      this.provider.invalidateContent(cmId, course, siteId),
      site.invalidateWsCacheForKey(sectionsKey(course)),
    ]);
    CoreEvents.trigger(COURSE_SYNCED, { courseId: course, warnings: [] }, siteId);
    await updateTaskLists(site, { modulename: this.modName, instance: Number(id) });
    if (completiondata?.isautomatic) {
      void CoreUtils.ignoreErrors(checkCompletion(site, course, completiondata));
    }
  }

  private async hearNews(
    instance: number,
    siteId: string,
    outcome: CoreSendOutcome,
  ): Promise<void> {
    if (outcome !== 'waiting') {
      await CoreUtils.ignoreErrors(this.invalidate(String(instance), siteId));
    }
    if (outcome === 'sent') {
      CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: this.modName }, siteId);
      // Something may have waited for it.
      void this.syncUnsent(instance, siteId);
    }
    this.announce(instance, siteId);
  }

  /** Whether something waits that has to arrive before this. Tries to send it first. */
  private async hasToFollow<Data>(
    work: CoreOfflineWork<Data>,
    siteId: string,
    { instance, id, data, needsAnswer, canStore = true }: CoreActivityWork<Data>,
  ): Promise<boolean> {
    const sequence = work.getSequence?.(data);
    if (sequence === undefined) {
      return false;
    }
    const isWaiting = async () =>
      (await this.getUnsent(instance, siteId)).some(
        (other) =>
          (other.work !== work || other.entry.id !== id) &&
          other.work.getSequence?.(other.entry.data) === sequence,
      );
    if (!(await isWaiting())) {
      return false;
    }
    const syncing = CoreUtils.ignoreErrors(this.syncItem(instance, siteId, this.works));
    const key = `${siteId} ${instance}`;
    if (needsAnswer || !canStore) {
      await syncing;
    } else if (!this.silent.has(key)) {
      await this.waitForSync(instance, siteId);
    }
    if (this.isSyncing(instance, siteId)) {
      this.silent.add(key);
      void syncing.then((result) => {
        if (result) {
          this.silent.delete(key);
        }
        return this.hearNews(instance, siteId, result?.updated ? 'sent' : 'waiting');
      });
    }

    return isWaiting();
  }

  /** Has the activity's screens read again. */
  announce(instance: number, siteId: string): void {
    CoreEvents.trigger(ACTIVITY_WORK_CHANGED, { modName: this.modName, instance }, siteId);
  }
}

import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';

import { LastingStorage } from '@/platform/lasting-storage';
import { CoreNetwork } from '@/platform/network';
import { makeSingleton } from '@/platform/singleton';
import { currentTurn } from '@/platform/tab-turn';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreToasts, ToastDuration } from '@/services/dialogs/toasts';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreSilentError } from '@/services/errors/errors';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { Translate } from '@/services/lang/translate';
import { isNotReached, notReachedError } from '@/services/sites/failures';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { readTime } from '@/services/time/site-clock';
import { hashAsciiStr } from '@/services/util/hash';
import { CoreLogger } from '@/services/util/logger';
import { nextMoment } from '@/services/util/moments';
import { CoreTaskQueue } from '@/services/util/task-queue';
import { CoreUtils } from '@/services/util/utils';
import type { SiteChangeBase } from './change-base.contract';
import { newItemId, siteIdOf } from './item-ids';
import { findKindsLeft, LastMoment } from './last-moment';
import {
  type CoreOfflineEntry,
  OfflineStore,
  type SavedWork,
  type SentOutcome,
} from './offline-store';
import type { CoreAnyOfflineWork, CoreOfflineWork } from './offline-work';
import { OpenSteps } from './open-steps';
import { endsSoon } from './patience';
import { type GivenUpWork, mayHaveArrived, WITHDRAWAL, withdrawalOf } from './withdrawal';
import { readSteps, WriteJournal, type WriteStep } from './write-journal';

/** What somebody wants to have sent. */
export interface CoreToSend<Data> {
  siteId: string;
  /**
   * The same for all versions of one thing, and for all tries to send it: a later one takes the place of those before.
   * Two replies to one post are two things.
   */
  id: string;
  /** What it is synchronised with, such as its forum. */
  group?: string;
  data: Data;
  files?: CoreFormFile[];
  /** Whether it may wait on this device for a connection. Yes when absent. */
  canStore?: boolean;
  /** Whether it may be sent now. Yes when absent; else it waits for the synchronisation. */
  canSend?: boolean;
  /**
   * Has the screens read again: when the site refuses it, since something has changed there, and at the end of a sending
   * for which nobody waits any more. Unless it still waits, the stored answers have to expire first.
   *
   * With it, nobody waits long for what is stored: when the site keeps silent for a few seconds, the answer is "stored" and
   * the sending goes on.
   */
  onNews?(outcome: CoreSendOutcome): unknown;
  /** For those who can't go on without the site's answer: they wait for it, however long it takes. */
  needsAnswer?: boolean;
}

export type CoreSendOutcome = 'sent' | 'refused' | 'waiting';

export type CoreSendResult<Answer> =
  { state: 'sent'; answer: Answer } | { state: 'stored'; isBeingSent?: boolean };

/**
 * Sends what people write, so that nothing is lost and nothing arrives twice.
 *
 * It is stored on the device before it is sent, and deleted once the site has it: whatever happens in between, the
 * synchronisation goes on from there. Sync services find what is left with `getEntries` and send it with `sendStored`.
 */
@Injectable({ providedIn: 'root' })
export class CoreOfflineSendProvider {
  /** Names what doesn't wait any more, as it was sent, refused or given up: open forms look what has become of theirs. */
  readonly settled = new Subject<{ siteId: string; kind: string; id: string }>();

  private readonly logger = CoreLogger.getInstance('OfflineSend');
  private readonly stores = new Map<string, Promise<OfflineStore<unknown>>>();
  private readonly lastMoment = new LastMoment<SavedWork>();
  private readonly queues = new Map<string, CoreTaskQueue>();
  /** What is being done, by its key. */
  private readonly running = new Map<string, Promise<unknown>>();
  private readonly openSteps = new OpenSteps();
  /** What was refused last where the order counts, and when. */
  private readonly refusals = new Map<string, { error: unknown; time: number }>();
  private readonly refusedOnce = new Set<string>();
  /** The versions that are on their way while nobody waits for them. */
  private readonly beingSent = new Map<string, { isGivenUp: boolean }>();
  /** What waits here when the site refuses it, though a form has sent it: that form may have something else by now. */
  private readonly keptIfRefused = new Set<string>();

  /**
   * Sends what is in a form, or stores it when the site can't be reached. Fails when the site refuses it, or when it can
   * neither be sent nor stored; the form then keeps its content.
   */
  run<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    toSend: CoreToSend<Data>,
  ): Promise<CoreSendResult<Answer>> {
    const { siteId, id, data } = toSend;
    // Forms change their lists in place.
    const files = [...(toSend.files ?? [])];
    const version = hashAsciiStr(JSON.stringify([data, files]));

    // People tap twice.
    return this.once(runKeyOf(work, siteId, { id, version }), async () => {
      const result = await this.sendOrStore(work, { ...toSend, files }, version);
      if (result.state === 'stored' && !work.isNoLoss) {
        LastingStorage.ask();
      }

      return result;
    });
  }

  /** What wasn't sent yet, in the order in which it was written; of one group, or all. */
  async getEntries<Data>(
    work: CoreOfflineWork<Data>,
    siteId: string,
    group?: string,
  ): Promise<CoreOfflineEntry<Data>[]> {
    const entries = await (await this.storeOf<Data>(work, siteId)).getAll(group);

    return entries.map((entry) => this.withState(work, siteId, entry));
  }

  async getEntry<Data>(
    work: CoreOfflineWork<Data>,
    siteId: string,
    id: string,
  ): Promise<CoreOfflineEntry<Data> | undefined> {
    const entry = await (await this.storeOf<Data>(work, siteId)).get(id);

    return entry && this.withState(work, siteId, entry);
  }

  /** With it, a change goes on with what was sent from here: the site may not have told of that version yet. */
  async getEditId<Data>(
    work: CoreOfflineWork<Data>,
    siteId: string,
    itemId: string,
  ): Promise<string | undefined> {
    return (await this.storeOf(work, siteId)).getEditId(itemId);
  }

  /**
   * What the site has made of a thing that was sent from this device; nothing while it waits, or when it was given up. Only
   * for works with `getItemId`.
   */
  async getOutcome<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    siteId: string,
    id: string,
  ): Promise<SentOutcome<Answer> | undefined> {
    const store = await this.storeOf(work, siteId);

    return store.getOutcome(id) as Promise<SentOutcome<Answer> | undefined>;
  }

  /** The ids under which an item of the site was sent from this device. */
  async getFormerIds<Data>(
    work: CoreOfflineWork<Data>,
    siteId: string,
    itemId: string,
  ): Promise<string[]> {
    return (await this.storeOf(work, siteId)).getFormerIds(itemId);
  }

  /**
   * For when somebody gives up what they wrote: nothing of it arrives any more. What the site has made of something new already
   * is deleted there, now or later, and then `onNews` has the screens read again. They are told what can't be deleted. Where others
   * may have changed it, it stays there, unless somebody `deletes` it.
   */
  async discard<Data>(
    work: CoreOfflineWork<Data>,
    siteId: string,
    id: string,
    onNews?: CoreToSend<Data>['onNews'],
    deletes = false,
  ): Promise<void> {
    const store = await this.storeOf<Data>(work, siteId);
    const entry = await store.get(id);
    const steps = entry && (await store.getSteps(entry));
    const outcome = await store.getOutcome(id);
    if (!steps) {
      await giveUp(work, store, id);
      // It may have been sent while they made up their mind.
      const lastSteps = this.openSteps.get(keyOf(work, siteId, id));
      if (outcome || lastSteps?.some((step) => step?.outcome)) {
        tell(siteId, Translate.instant('core.givenuptoolate'));
      }
      return;
    }

    const sending = this.beingSent.get(versionKeyOf(work, siteId, entry));
    if (sending) {
      sending.isGivenUp = true;
    }
    const { group, data, created, version } = entry;
    // Whoever has changed what others have changed, too, gives up only that.
    const { timemodified } = Object(data) as Partial<SiteChangeBase>;
    const isChange = !deletes && !!steps[0]?.outcome && (entry.problem !== null || !!timemodified);
    // Of others, it isn't known whether the site had them before.
    const isNew = !!work.getItemId && !siteIdOf(id) && (deletes || !outcome) && !isChange;
    const givenUp = { kind: work.name, id, created, isNew, data, steps };
    if (!mayHaveArrived(givenUp)) {
      if (!(await giveUp(work, store, id, { steps }))) {
        // It has left in this very moment.
        await this.discard(work, siteId, id, onNews, deletes);
      } else if (steps.some((step) => step?.outcome && step.version === version)) {
        tell(siteId, Translate.instant('core.givenuptoolate'));
      }
      return;
    }
    const withdrawal = withdrawalOf(work);
    const toSend = { siteId, id: newItemId(), group, data: givenUp };
    // In this order: should the app end in between, it is still there to be given up.
    await CoreUtils.ignoreErrors(this.run(withdrawal, { ...toSend, canSend: false }));
    if (!(await giveUp(work, store, id, { steps })) && (await store.get(id))) {
      // It has just got its answer, or leaves once more.
      await this.drop(withdrawal, siteId, toSend.id);
      return this.discard(work, siteId, id, onNews, deletes);
    }
    void CoreUtils.ignoreErrors(this.withdraw(work, toSend, onNews));
  }

  /**
   * For when somebody comes back to a form while what they saved there is being sent: should the site refuse it, it waits here,
   * and tells why.
   */
  keepIfRefused(work: { name: string }, siteId: string, id: string): void {
    this.keptIfRefused.add(keyOf(work, siteId, id));
  }

  /** Whether the site may have a thing that couldn't be stored, since its answer got lost. */
  mayHaveArrived(work: { name: string }, siteId: string, id: string): boolean {
    return !!this.openSteps.get(keyOf(work, siteId, id))?.some(Boolean);
  }

  /**
   * What the site calls a thing of which it has refused the last version: others may have changed the one that it has. Nothing
   * while it may have taken it.
   */
  async findRefused<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    siteId: string,
    id: string,
  ): Promise<string | undefined> {
    const entry = await this.getEntry(work, siteId, id);
    const steps = this.openSteps.get(keyOf(work, siteId, id));
    const last = steps && readSteps(steps);
    if ((!entry && !last) || entry?.isUncertain || last?.isUncertain) {
      return undefined;
    }
    const answer = (entry?.formerAnswer ?? last?.formerAnswer) as Answer | undefined;

    return String((answer && work.getItemId?.(answer, id)) ?? id);
  }

  /** Brings what pages had no time for into the database of an account, in which nobody may have signed in since. */
  async storeLeftBehind(siteId: string): Promise<void> {
    for (const kind of findKindsLeft(siteId)) {
      const store = await this.storeOf({ name: kind }, siteId);
      await this.lastMoment.takeOver(siteId, kind, (entry) => store.putLate(entry));
    }
  }

  /** Resolves once a thing isn't on its way from this tab. */
  untilIdle(work: { name: string }, siteId: string, id: string): Promise<void> {
    return this.queueOf(keyOf(work, siteId, id)).run(() => undefined);
  }

  /** Takes back what may have arrived, once nothing here shows it among what the site has any more. */
  private async withdraw<Data>(
    work: CoreOfflineWork<Data>,
    toSend: CoreToSend<GivenUpWork<Data>>,
    onNews: CoreToSend<Data>['onNews'],
  ): Promise<void> {
    const { siteId, data } = toSend;
    await endsSoon(this.untilIdle(work, siteId, data.id));
    const withdrawal = withdrawalOf(work);
    const result = await this.run(withdrawal, toSend);
    if (result.state === 'sent') {
      tell(siteId, withdrawal.getRemark?.(result.answer));
      await onNews?.('sent');
    }
  }

  /** The new items that somebody has given up while the site may have them: until they are deleted there, they don't show. */
  async getGivenUp<Data>(
    work: CoreOfflineWork<Data>,
    siteId: string,
    group?: string,
  ): Promise<CoreOfflineEntry<Data>[]> {
    const withdrawals = await this.getWithdrawals([work], siteId, group);
    const entries = withdrawals
      .map(({ entry }) => ({ entry, givenUp: entry.data as GivenUpWork<Data> }))
      .filter(({ givenUp }) => givenUp.isNew)
      .map(({ entry, givenUp: { id = entry.id, created = entry.created, data, steps } }) => ({
        ...{ ...entry, id, created, data },
        ...readSteps<Data>(steps),
      }));

    return (await this.storeOf<Data>(work, siteId)).addOtherAnswers(entries);
  }

  /** What was given up of these kinds while the site may have it: how that is taken back. */
  async getWithdrawals(
    works: CoreAnyOfflineWork[],
    siteId: string,
    group?: string,
  ): Promise<{ work: CoreAnyOfflineWork; entry: CoreOfflineEntry }[]> {
    const store = await this.storeOf<GivenUpWork>(WITHDRAWAL, siteId);
    const entries = await store.getAll(group);

    return entries.flatMap((entry) => {
      const work = works.find(({ name }) => name === entry.data.kind);
      return work ? [{ work: withdrawalOf(work), entry }] : [];
    });
  }

  /** For what has lost its sense, such as the change of something that is gone. */
  async drop<Data>(work: CoreOfflineWork<Data>, siteId: string, id: string): Promise<void> {
    const store = await this.storeOf<Data>(work, siteId);
    for (const name of [id, ...(await store.getFormerIds(id))]) {
      await giveUp(work, store, name);
    }
  }

  /** Sends an entry. Fails like `run`; what the site refuses stays, and tells why. */
  async sendStored<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    siteId: string,
    entry: CoreOfflineEntry<Data>,
  ): Promise<Answer> {
    try {
      return await this.send(work, siteId, entry, true);
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) {
        if (this.running.has(runKeyOf(work, siteId, entry))) {
          throw new CoreSilentError('Its form tells the refusal');
        }
        await this.noteRefusal(work, siteId, entry, error);
      }
      throw error;
    }
  }

  private async sendOrStore<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    toSend: CoreToSend<Data>,
    version: string,
  ): Promise<CoreSendResult<Answer>> {
    const { siteId, id, data, files = [], canStore = true, canSend = true } = toSend;
    // Only what is no loss has no group: so it is told from the rest without its feature.
    const group = work.isNoLoss ? '' : toSend.group || work.name;
    const entry = { id, group, data, files, created: Date.now(), saved: nextMoment(), version };
    const key = keyOf(work, siteId, id);
    const turn = currentTurn();
    this.keptIfRefused.delete(key);
    const keeping = this.keep(work, siteId, entry, canStore);
    // Only with its outcome can the next page tell whether it was sent. Files of this device come back with the draft.
    const canLeaveBehind =
      canStore && work.getItemId && !files.some((file) => CoreUtils.isFileEntry(file));
    const { stored, isNew, problem } = await (canLeaveBehind
      ? this.lastMoment.guard(siteId, work.name, entry, keeping)
      : keeping);
    if (!canSend || !CoreNetwork.isOnline()) {
      return stored ? { state: 'stored' } : Promise.reject(problem);
    }

    const toBeSent = stored ?? { ...entry, problem: messageOf(problem) };
    const sending = this.send(work, siteId, toBeSent, !!stored, entry.saved);
    if (stored && toSend.onNews && !toSend.needsAnswer && !(await endsSoon(sending))) {
      void CoreUtils.ignoreErrors(this.goOn(work, siteId, stored, sending).then(toSend.onNews));
      return { state: 'stored', isBeingSent: true };
    }
    try {
      return { state: 'sent', answer: await sending };
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) {
        const store = await this.storeOf<Data>(work, siteId);
        // The form goes on with it, so nothing else has to keep it, unless it was stored before. Another tab may have that form.
        if (stored && (!isNew || this.keptIfRefused.delete(key) || turn.aborted)) {
          await store.setProblem(stored, messageOf(error));
        } else if (stored) {
          this.openSteps.keep(key, (await store.getSteps(stored)) ?? []);
          await store.delete(id, { version });
        }
        await endsSoon(CoreUtils.ignoreErrors(Promise.resolve(toSend.onNews?.('refused'))));
        throw error;
      }
      if (stored) {
        CoreCronDelegate.syncSoon();
        return { state: 'stored' };
      }
      // Where it can't wait, the site's reason counts: people may only have to sign in.
      throw isNotReached(error) ? (problem ?? error) : error;
    }
  }

  /** Stores a version where that may be. Else `problem` tells why not. */
  private async keep<Data>(
    work: CoreOfflineWork<Data>,
    siteId: string,
    entry: SavedWork<Data>,
    canStore: boolean,
  ): Promise<{ stored?: CoreOfflineEntry<Data>; isNew?: boolean; problem?: unknown }> {
    const key = keyOf(work, siteId, entry.id);
    // What can't be read goes nowhere: its form says so, and goes on without it.
    await CoreFileUploader.waitForFiles(entry.files);
    const store = await this.storeOf<Data>(work, siteId);
    const former = await store.get(entry.id);
    if (!former && !this.openSteps.get(key)) {
      this.openSteps.set(key, (await store.getOutcome(entry.id))?.steps ?? []);
    }
    if (!canStore) {
      return { problem: notReachedError() };
    }
    try {
      const { created } = former ?? entry;
      const steps = this.openSteps.get(key) ?? [];
      const stored = await store.put({ ...entry, created }, steps, () =>
        this.lastMoment.wasTakenOver(entry),
      );
      return { stored, isNew: !former };
    } catch (problem) {
      // The device is full, but the site may still take it.
      return { problem };
    }
  }

  /** Sees a sending to its end that nobody waits for any more. */
  private async goOn<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    siteId: string,
    entry: CoreOfflineEntry<Data>,
    sending: Promise<Answer>,
  ): Promise<CoreSendOutcome> {
    const key = versionKeyOf(work, siteId, entry);
    let news: string | undefined;
    const state = { isGivenUp: false };
    this.beingSent.set(key, state);
    try {
      const site = await CoreSites.getSite(siteId);
      const answer = await site.whileSilent(
        sending.catch((error) =>
          // One call that hangs says nothing of the next.
          isNotReached(error) ? this.send(work, siteId, entry, true) : Promise.reject(error),
        ),
      );
      news = work.getRemark?.(answer);
      return 'sent';
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) {
        await (await this.storeOf<Data>(work, siteId)).setProblem(entry, messageOf(error));
        news = Translate.instant('core.refusedlater', { $a: messageOf(error) });
        return 'refused';
      }
      CoreCronDelegate.syncSoon();
      // Somebody else has sent it, unless it was given up.
      return error instanceof CoreSilentError && !state.isGivenUp ? 'sent' : 'waiting';
    } finally {
      this.beingSent.delete(key);
      tell(siteId, news);
    }
  }

  /**
   * Keeps the reason with an entry that has waited. One that others have to follow may be refused only for a moment: it
   * gets a second try first, and until then it fails like one that didn't reach the site.
   */
  private async noteRefusal<Data>(
    work: CoreOfflineWork<Data>,
    siteId: string,
    entry: CoreOfflineEntry<Data>,
    error: unknown,
  ): Promise<void> {
    const store = await this.storeOf<Data>(work, siteId);
    const key = versionKeyOf(work, siteId, entry);
    const isFollowed = work.inOrder && (await store.getAll(entry.group)).at(-1)?.id !== entry.id;
    if (isFollowed && entry.problem === null && !this.refusedOnce.delete(key)) {
      this.refusedOnce.add(key);
      throw notReachedError();
    }
    await store.setProblem(entry, messageOf(error));
  }

  private send<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    siteId: string,
    entry: CoreOfflineEntry<Data>,
    isStored: boolean,
    /** When somebody wanted that: what was refused since then comes before it. */
    began = nextMoment(),
  ): Promise<Answer> {
    const sendIt = () => this.sendAlone(work, siteId, entry, isStored);
    if (!work.inOrder) {
      return sendIt();
    }

    const place = JSON.stringify(['send', siteId, work.name, entry.group]);
    return this.queueOf(place).run(async () => {
      const { error, time = 0 } = this.refusals.get(place) ?? {};
      if (began < time) {
        // It would overtake the one before it.
        throw error;
      }
      await this.sendEarlier(work, siteId, entry);
      try {
        return await sendIt();
      } catch (refusal) {
        if (CoreUtils.isWebServiceError(refusal)) {
          this.refusals.set(place, { error: refusal, time: nextMoment() });
        }
        throw refusal;
      }
    });
  }

  /** Sends what was written before in the same group. One that the site refuses for good keeps no other back. */
  private async sendEarlier<Data>(
    work: CoreOfflineWork<Data>,
    siteId: string,
    { id, group }: CoreOfflineEntry<Data>,
  ): Promise<void> {
    const store = await this.storeOf<Data>(work, siteId);
    for (const entry of await store.getAll(group)) {
      if (entry.id === id) {
        return;
      }
      if (entry.problem === null) {
        try {
          await this.sendAlone(work, siteId, entry, true);
        } catch (error) {
          if (CoreUtils.isWebServiceError(error)) {
            await this.noteRefusal(work, siteId, entry, error);
          } else if (!(error instanceof CoreSilentError)) {
            throw error;
          }
        }
      }
    }
  }

  /** One at a time for each thing: a new version follows the one that is being sent. */
  private sendAlone<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    siteId: string,
    entry: CoreOfflineEntry<Data>,
    isStored: boolean,
  ): Promise<Answer> {
    return this.once(`send ${versionKeyOf(work, siteId, entry)}`, () =>
      this.queueOf(keyOf(work, siteId, entry.id)).run(() =>
        this.sendNow(work, siteId, entry, isStored),
      ),
    );
  }

  private queueOf(key: string): CoreTaskQueue {
    const queue = this.queues.get(key) ?? new CoreTaskQueue();
    this.queues.set(key, queue);

    return queue;
  }

  /** Does a thing once, also for those who ask for it while it is being done. */
  private once<Result>(key: string, task: () => Promise<Result>): Promise<Result> {
    const run =
      (this.running.get(key) as Promise<Result> | undefined) ??
      task().finally(() => this.running.delete(key));
    this.running.set(key, run);

    return run;
  }

  private async sendNow<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    siteId: string,
    entry: CoreOfflineEntry<Data>,
    isStored: boolean,
  ): Promise<Answer> {
    const site = await CoreSites.getSite(siteId);
    const store = await this.storeOf<Data>(work, siteId);
    const key = keyOf(work, siteId, entry.id);
    // On a full device, an older version may go on waiting.
    const waiting = isStored ? entry : await store.get(entry.id);
    const storedSteps = waiting && (await store.getSteps(waiting));
    if (isStored && !storedSteps) {
      throw new CoreSilentError('This was sent, changed or given up meanwhile');
    }
    if (!isStored && waiting) {
      // Should the answer get lost, the older version must not follow this one: with a `problem`, be it empty, nobody sends it by
      // itself. Where there is no room for that, the site may still take this one.
      await CoreUtils.ignoreErrors(store.setProblem(waiting, entry.problem ?? ''));
    }
    const openSteps = this.openSteps.get(key) ?? [];
    // There, only these tell of a version whose answer got lost, and of what the site has made of it.
    const { isUncertain, formerAnswer } = readSteps(openSteps);
    const knowsMore = isUncertain || (!!formerAnswer && !storedSteps?.some(Boolean));
    const steps = storedSteps && !knowsMore ? storedSteps : openSteps;

    if (entry.wasSentBefore) {
      const answer = steps.at(-1)!.outcome!.answer as Answer;
      await this.finish(work, site, entry, answer, work.getItemId?.(answer, entry.id));
      return answer;
    }

    let savedSteps = JSON.stringify(storedSteps);
    const saveSteps = async () => {
      const newSteps = JSON.stringify(steps);
      if (!isStored) {
        this.openSteps.keep(key, steps);
      } else if (!(await store.setSteps(entry.id, newSteps, savedSteps))) {
        throw notReachedError();
      } else {
        this.openSteps.release(key);
      }
      savedSteps = newSteps;
    };
    const { id, data, files } = entry;
    const isNewItem = !!work.getItemId && !siteIdOf(id);
    const shown = isNewItem ? data : undefined;
    if (work.updateAnswers) {
      // By then, it is known when the site has taken it, though the clock of this device may be wrong.
      void readTime(siteId);
    }
    const journal = new WriteJournal(site, entry.version, steps, saveSteps, shown);
    const answer = await work.send({
      site,
      id,
      data,
      files,
      write: journal.write.bind(journal) as WriteJournal['write'],
      uploadFiles: async () =>
        files.length ? CoreFileUploader.uploadOrReuploadFiles(files, '', '', siteId) : 0,
    });
    // What comes later under this id, from a form that is still open or from a draft, changes what was sent: no version is "".
    const sentSteps = steps.map((step) => step && { ...step, version: '' });
    this.openSteps.set(key, sentSteps);
    let isNoted = true;
    const itemId = work.getItemId?.(answer, id);
    if (itemId !== undefined) {
      const { editid } = data as Partial<SiteChangeBase>;
      const sent = { itemId: String(itemId), steps: sentSteps, saved: entry.saved, editid };
      isNoted = await CoreUtils.promiseWorks(store.noteSent(id, { answer, ...sent }));
    }
    if (isNoted) {
      this.openSteps.release(key);
    }
    // The older version has lost its sense.
    const { version } = waiting ?? entry;
    await this.finish(work, site, { ...entry, version }, answer, itemId);

    return answer;
  }

  /** Has what the site has taken show among its answers. */
  private async finish<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    site: CoreSite,
    entry: CoreOfflineEntry<Data>,
    answer: Answer,
    itemId: string | number = entry.id,
  ): Promise<void> {
    const { version } = entry;
    const isShown = !!work.updateAnswers && !isOvertaken(answer);
    if (isShown) {
      await this.updateAnswers(work, site, entry, answer, String(itemId));
    }
    // A version that was stored meanwhile stays, and knows from the steps that this one was sent.
    await (await this.storeOf<Data>(work, site.id)).delete(entry.id, { version }, isShown);
  }

  private async updateAnswers<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    site: CoreSite,
    { id, group, data, files }: CoreOfflineEntry<Data>,
    answer: Answer,
    name: string,
  ): Promise<void> {
    const store = await this.storeOf<Data>(work, site.id);
    const time = await readTime(site.id);
    const sent = { site, id: Number(name), name, group, data, answer, time, isNew: name !== id };
    try {
      await store.keepFiles(files, (kept) => work.updateAnswers!({ ...sent, files: kept }));
    } catch (error) {
      this.logger.error(`What was sent shows only once the site tells it: ${work.name}`, error);
      // Any of them may lack it.
      await CoreUtils.ignoreErrors(site.invalidateWsCache());
    }
  }

  private withState<Data>(
    work: CoreOfflineWork<Data>,
    siteId: string,
    entry: CoreOfflineEntry<Data>,
  ): CoreOfflineEntry<Data> {
    const key = versionKeyOf(work, siteId, entry);
    const isBeingSent = !!entry.wasSentBefore || this.beingSent.has(key);

    return { ...entry, isBeingSent, isLeaving: this.running.has(`send ${key}`) };
  }

  private storeOf<Data>(work: { name: string }, siteId: string): Promise<OfflineStore<Data>> {
    const key = `${siteId} ${work.name}`;
    const store = this.stores.get(key) ?? this.openStore(siteId, work.name);
    this.stores.set(key, store);

    return store as Promise<OfflineStore<Data>>;
  }

  private async openStore(siteId: string, kind: string): Promise<OfflineStore<unknown>> {
    const tell = (id: string) => this.settled.next({ siteId, kind, id });
    const store = new OfflineStore<unknown>(siteId, kind, tell);
    await CoreUtils.ignoreErrors(
      this.lastMoment.takeOver(siteId, kind, (entry) => store.putLate(entry)),
    );

    return store;
  }
}

export const CoreOfflineSend = makeSingleton(CoreOfflineSendProvider);

/** The site has kept something newer, from another device. */
const isOvertaken = (answer: unknown): boolean =>
  !!(answer as { overtaken?: boolean } | null | undefined)?.overtaken;

/**
 * Deletes what somebody has given up. Things with `getItemId` may also lie where a page that ended had left them, and would come
 * back from there: so it is noted that they were given up.
 */
const giveUp = (
  work: CoreAnyOfflineWork,
  store: OfflineStore<unknown>,
  id: string,
  only?: { steps: (WriteStep | null)[] },
) => (work.getItemId ? store.giveUp(id, only) : store.delete(id, only));

/** The person may be anywhere by now, or have left their account. */
function tell(siteId: string, message: string | undefined): void {
  if (message && siteId === CoreSites.getCurrentSiteId()) {
    void CoreToasts.show({ message, duration: ToastDuration.LONG });
  }
}

const keyOf = ({ name }: { name: string }, siteId: string, id: string) =>
  JSON.stringify([siteId, name, id]);
const versionKeyOf = (
  work: { name: string },
  siteId: string,
  { id, version }: Pick<SavedWork, 'id' | 'version'>,
) => `${keyOf(work, siteId, id)} ${version}`;
/** Names the sending for which a form waits. */
const runKeyOf = (...sent: Parameters<typeof versionKeyOf>) => `run ${versionKeyOf(...sent)}`;
const messageOf = (error: unknown) => CoreErrorHelper.getErrorMessageFromError(error) ?? '';

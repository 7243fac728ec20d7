import { Observable } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { CoreWSError } from '@/services/errors/errors';
import { endsSoon } from '@/services/sync/patience';
import { nextMoment } from '@/services/util/moments';
import { CoreUtils } from '@/services/util/utils';
import { notReachedError } from './failures';
import { CoreSitesReadingStrategy, type CoreSiteWSPreSets, STILL_GOOD } from './read-options';
import {
  type AnswerChoice,
  type AnswerUpdate,
  answerId,
  isAbout,
  isFresh,
  paramsOf,
  type ReadAnswer,
  type SiteCache,
} from './site-cache';
import type { SiteCall } from './ws';

const { CACHE_FIRST, SERVER_ONLY, SERVER_FIRST } = CoreSitesReadingStrategy;

/** How many milliseconds a site has to answer a read, before a stored answer serves; */
const PATIENCE = 6000;
/** and how many when it has just been slow or silent. */
const SILENT_SITE_LIMIT = 1000;

/** Asks the site. `onSent` is called when the question leaves. */
export type AskSite = (call: SiteCall, onSent: () => void) => Promise<unknown>;

/** A read that the site hasn't answered yet. */
interface RunningRead {
  id: string;
  cacheKey?: string;
  isSent: boolean;
  asked: number;
  /** Answers like this one have been invalidated since it was sent. */
  isOvertaken: boolean;
  /** What the site has answered meanwhile to a later question. */
  newer?: ReadAnswer;
  /** What the site has done since it was sent. */
  updates: AnswerUpdate[];
  /** Up to which moment its answer will take all of that into account. */
  known: number;
  answer: Promise<ReadAnswer>;
}

/** Decides whether a stored answer serves or the site is asked. Answers are JSON, which each reader parses anew. */
export class SiteReader {
  private readonly running = new Set<RunningRead>();
  /** How many writes wait long for their answer. */
  silences = 0;
  /** Whether the last read that tells has taken longer than people wait. */
  private isSlow = false;

  /** Sites that aren't stored have no cache: they are always asked. */
  constructor(
    private readonly askSite: AskSite,
    private readonly cache?: SiteCache,
  ) {}

  async read(
    call: SiteCall,
    preSets: CoreSiteWSPreSets,
    askSite = this.askSite,
  ): Promise<ReadAnswer> {
    const stored = mustAsk(preSets) ? undefined : await this.cache?.get(answerId(call));
    const isGood =
      preSets.readingStrategy === CACHE_FIRST ||
      (stored && stored.asked >= oldestMoment(preSets) && isFresh(stored, preSets.updateFrequency));
    if (stored && isGood) {
      return stored;
    }

    try {
      const asking = this.ask(call, preSets, askSite);

      return await (stored ? this.unlessSilent(asking, preSets, answerId(call), stored) : asking);
    } catch (error) {
      // A refusal is an answer too: what the site no longer shows isn't shown from the cache.
      if (stored && !(error instanceof CoreWSError)) {
        // It may have been brought up to date meanwhile.
        const now = await this.cache?.get(answerId(call));
        if (now) {
          return now;
        }
      }
      throw error;
    }
  }

  /** The same in steps: an expired answer at once, then the site's answer if it differs. */
  observe(call: SiteCall, preSets: CoreSiteWSPreSets): Observable<ReadAnswer> {
    return new Observable((subscriber) => {
      const emit = async () => {
        const stored = isPatient(preSets) ? undefined : await this.cache?.get(answerId(call));
        if (stored) {
          subscriber.next(stored);
        }
        // What shows already is worth waiting for.
        const readingStrategy = preSets.readingStrategy ?? (stored && STILL_GOOD);
        const read = await this.read(call, { ...preSets, readingStrategy });
        if (read.answer !== stored?.answer) {
          subscriber.next(read);
        }
      };
      emit().then(
        () => subscriber.complete(),
        (error) => subscriber.error(error),
      );
    });
  }

  /** Has answers expire, those still on their way included. Without a choice, all of them. */
  async invalidate(choice: AnswerChoice = {}): Promise<void> {
    const { cacheKey, prefix = '' } = choice;
    const known = nextMoment();
    for (const read of this.running) {
      const isChosen = cacheKey === undefined || read.cacheKey === cacheKey;
      if (read.isSent && isChosen && read.id.startsWith(prefix)) {
        Object.assign(read, { isOvertaken: true, known });
      }
    }
    await this.cache?.expire(known, choice);
  }

  /** Brings answers up to date with something that the site has just done, those still on their way included. */
  async update(change: Omit<AnswerUpdate, 'moment'>): Promise<void> {
    const update = { ...change, moment: nextMoment() };
    for (const read of this.running) {
      if (read.isSent && isAbout(read.id, update)) {
        read.updates.push(update);
        read.known = update.moment;
      }
    }
    await this.cache?.update(update);
  }

  /** Stores an answer that no question has got yet. It has expired, so the site is asked where that can be. */
  async foretell(call: SiteCall, answer: unknown, owner: CoreSiteWSPreSets): Promise<void> {
    const given = { answer: JSON.stringify(answer), asked: 0 };
    await this.cache?.store(answerId(call), given, owner, { known: 0, hasExpired: true });
  }

  /** What the site answers. One that keeps silent counts as not reached; should its answer bring news after all, that is told. */
  private async unlessSilent(
    asking: Promise<ReadAnswer>,
    { readingStrategy }: CoreSiteWSPreSets,
    id: string,
    stored: ReadAnswer,
  ): Promise<ReadAnswer> {
    const isPatient = typeof readingStrategy === 'object';
    const isSilent = this.silences || (this.isSlow && !isPatient);
    if (
      (isPatient && !isSilent) ||
      (await endsSoon(asking, isSilent ? SILENT_SITE_LIMIT : PATIENCE))
    ) {
      return asking;
    }
    // Where a full device can't store the news, those who read again would find the old answer, and ask for ever.
    const isStored = async () => (await this.cache?.get(id))?.answer !== stored.answer;
    void asking
      .then(isStored, CoreUtils.isWebServiceError)
      .then((isNews) => isNews && CoreNetwork.noteLateAnswer());
    throw notReachedError();
  }

  private async noteSpeed(asking: Promise<unknown>): Promise<void> {
    this.isSlow = !(await endsSoon(asking, PATIENCE));
  }

  /** Asks the site, or joins an equal question under way if its answer will be new enough. */
  private ask(call: SiteCall, preSets: CoreSiteWSPreSets, askSite: AskSite): Promise<ReadAnswer> {
    const id = answerId(call);
    const since = oldestMoment(preSets);
    for (const read of this.running) {
      if (read.id === id && !read.isOvertaken && (!read.isSent || read.asked >= since)) {
        return read.answer;
      }
    }

    const read = {
      id,
      cacheKey: preSets.cacheKey,
      isSent: false,
      asked: 0,
      isOvertaken: false,
      updates: [],
    } as Partial<RunningRead> as RunningRead;
    this.running.add(read);
    const params = preSets.secrets
      ? { ...(call.params as object), ...preSets.secrets }
      : call.params;
    const noteSent = () => {
      read.isSent = true;
      read.asked = read.known = nextMoment();
    };
    read.answer = askSite({ ...call, params }, noteSent)
      .then(async (answer) => {
        if (read.newer) {
          return read.newer;
        }
        const updated = bringUpToDate(read, answer);
        if (updated === undefined) {
          // The site would refuse it by now, and may say why.
          read.isOvertaken = true;
          return this.ask(call, preSets, askSite);
        }
        const given = { answer: JSON.stringify(updated), asked: read.asked };
        for (const other of this.running) {
          if (other.id === id && other.isSent && other.asked < read.asked) {
            other.newer = given;
          }
        }
        const { known, isOvertaken: hasExpired } = read;
        await this.cache?.store(id, given, preSets, { known, hasExpired });
        return given;
      })
      .catch(async (error) => {
        if (error instanceof CoreWSError) {
          await this.cache?.noteRefusal(id);
        }
        throw error;
      })
      .finally(() => this.running.delete(read));
    if (askSite === this.askSite) {
      void this.noteSpeed(read.answer);
    }

    return read.answer;
  }
}

/** The answer with what the site has done since it was asked; nothing when it would refuse that by now. */
function bringUpToDate(read: RunningRead, answer: unknown): unknown {
  try {
    return read.updates.reduce(
      (former, { apply }) => (former === undefined ? former : apply(former, paramsOf(read.id))),
      answer,
    );
  } catch {
    // It may lack what was done.
    read.isOvertaken = true;
    return answer;
  }
}

function mustAsk({ getFromCache, readingStrategy }: CoreSiteWSPreSets): boolean {
  return getFromCache === false || readingStrategy === SERVER_ONLY;
}

/** Since when a question must have left for its answer to serve. */
function oldestMoment(preSets: CoreSiteWSPreSets): number {
  const { readingStrategy, getNewest } = preSets;
  const since = typeof readingStrategy === 'object' ? readingStrategy.askedSince : 0;
  const isNewest = getNewest || mustAsk(preSets) || readingStrategy === SERVER_FIRST;

  return since || (isNewest ? Infinity : 0);
}

/** Whether somebody rather waits for the site than sees what is stored. */
function isPatient(preSets: CoreSiteWSPreSets): boolean {
  const { readingStrategy } = preSets;

  return (
    mustAsk(preSets) || readingStrategy === SERVER_FIRST || typeof readingStrategy === 'object'
  );
}

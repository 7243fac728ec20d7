import { isNotReached, notReachedError, requireDone } from '@/services/sites/failures';
import type {
  SiteAnswerOf,
  SiteDone,
  SiteFunctionName,
  SiteParams,
} from '@/services/sites/protocol.contract';
import type { CoreSite } from '@/services/sites/site';
import { canTellOutcomes, getWriteOutcome } from '@/services/sites/write-outcome';
import { type WayToSite, SiteClock } from '@/services/time/site-clock';

/** No call is on its way to a site for longer, in seconds. */
const LONGEST_WAY = 60;

/** What a step may have brought to the site, and when it left, by the site's clock, in seconds. */
export interface OnItsWay<Data = unknown> {
  data: Data;
  left: number;
}

/** One write on the way to sending something. */
export interface WriteStep {
  function: string;
  /** Under which the site knows it. */
  key: string;
  /** The version that the site has, once the outcome is known. */
  version: string;
  outcome?: { answer: unknown };
  way?: WayToSite;
  /** What it says, until its outcome is known: it may have been changed here since. Only for new items. */
  data?: unknown;
  /** The write that it takes the place of, until its own outcome is known. */
  former?: WriteStep;
  /** On its way to change what this write has created. */
  change?: { key: string; version: string };
}

/** A function of the site with its parameters. */
export type WriteCall = {
  [Name in SiteFunctionName]: { function: Name; params: SiteParams<Name> };
}[SiteFunctionName];

/**
 * Sends the writes that make up one thing, each exactly once however often the whole is tried.
 *
 * Every write, and every change of what it has created, is noted with a key before it leaves. When no answer came back,
 * the next try first asks the site what became of that key: a write that was done isn't sent again, and one that wasn't
 * can't arrive late.
 */
export class WriteJournal {
  private next = 0;

  constructor(
    private readonly site: CoreSite,
    private readonly version: string,
    /** Those of earlier tries, by their place. */
    private readonly steps: (WriteStep | null)[],
    /** Makes the steps safe. Nothing is sent before it has ended. */
    private readonly save: () => Promise<void>,
    /** What is sent, where people may meet it on the site before its outcome is known. */
    private readonly data?: unknown,
  ) {}

  /**
   * Like `write` of a site. Parameters that take an effort, such as files to upload first, come from a function, which
   * is called only when they are needed. `change` is for what creates something: it tells how to change what an earlier
   * version has created. Without it the same write is done again, which suits those that replace what was there.
   *
   * The function hears of the way of the former version, for sites that keep what is newest: see `ageOf` and `whenDone`.
   */
  async write<Name extends SiteFunctionName>(
    wsFunction: Name,
    getParams: SiteParams<Name> | ((former?: WayToSite) => Promise<SiteParams<Name>>),
    options: { change?(created: SiteAnswerOf<Name>, params: SiteParams<Name>): WriteCall } = {},
  ): Promise<SiteAnswerOf<Name>> {
    const index = this.next++;
    const { version } = this;
    const knownKey = this.findKnownKey(index, wsFunction);
    const former = await this.findDone(index, wsFunction);
    const created = former?.outcome?.answer as SiteAnswerOf<Name>;
    if (former?.version === version) {
      return created;
    }

    const params =
      typeof getParams === 'function' ? await getParams(this.steps[index]?.way) : getParams;
    const key = knownKey ?? crypto.randomUUID();
    if (former && options.change) {
      const change = options.change(created, params);
      await this.note(index, { ...former, change: { key, version } });
      await this.send(index, key, change.function, change.params, former);
      await this.note(index, { ...former, version });
      return created;
    }

    const clock = await SiteClock.of(this.site.id);
    const step = { function: wsFunction, key, version };
    const left = Date.now();
    const way = { left, arrival: clock.now + LONGEST_WAY };
    await this.note(index, { ...step, former, way, data: this.data });
    const answer = await this.send(index, key, wsFunction, params, former ?? null);
    await this.note(index, { ...step, outcome: { answer }, way: { left, arrival: clock.now } });
    return answer;
  }

  /**
   * Sites that can't tell what became of a write may know it again all the same, by its key. Other contents need another one,
   * and so does what was refused, or can't arrive any more since somebody has asked for it.
   */
  private findKnownKey(index: number, name: string): string | undefined {
    const step = this.steps[index];
    const open = step?.outcome ? step.change : step;
    const isSame = step?.function === name && open?.version === this.version;

    return isSame && !canTellOutcomes(this.site) ? open.key : undefined;
  }

  /** The write at this place, if an earlier try has got it done, with the version that the site has now. */
  private async findDone(index: number, name: string): Promise<WriteStep | undefined> {
    const step = this.steps[index];
    if (step?.function !== name) {
      if (step && !step.outcome) {
        // It may still be under way, and must not arrive after what takes its place.
        await getWriteOutcome(this.site, step.key);
      }
      return undefined;
    }
    const { change, ...rest } = step;
    if (change) {
      const outcome = await getWriteOutcome(this.site, change.key);
      // Where sites can't tell, it is changed once more.
      const version = outcome ? (outcome.done ? change : step).version : '';
      await this.note(index, { ...rest, version });
    } else if (!step.outcome) {
      await this.note(index, await this.askOutcome(step));
    }

    return this.steps[index]?.outcome ? this.steps[index]! : undefined;
  }

  /** What is known of a place whose last write has got no answer. */
  private async askOutcome({ former, way, data, ...step }: WriteStep): Promise<WriteStep | null> {
    const outcome = await getWriteOutcome(this.site, step.key);
    if (!outcome) {
      // It may have arrived or not, so all that is sent now counts as done after it.
      return { ...step, data, way: way && { ...way, left: 0 } };
    }
    if (!outcome.done || isUndone(outcome.answer)) {
      return former ?? null;
    }
    const { now } = await SiteClock.of(this.site.id);

    return {
      ...step,
      outcome: { answer: outcome.answer },
      way: way && { ...way, arrival: Math.min(way.arrival, now) },
    };
  }

  /** A refusal brings back what was known before. */
  private async send<Name extends SiteFunctionName>(
    index: number,
    writeKey: string,
    name: Name,
    params: SiteParams<Name>,
    former: WriteStep | null,
  ): Promise<SiteAnswerOf<Name>> {
    try {
      const canRepeat = canTellOutcomes(this.site);
      const answer = await this.site.write(name, params, { writeKey, canRepeat });
      if (isUndone(answer)) {
        requireDone(answer);
      }
      return answer;
    } catch (error) {
      if (isNotReached(error)) {
        throw error;
      }
      await this.note(index, former);
      // Another tab has taken over.
      throw (error as { errorcode?: string }).errorcode === 'writewithdrawn'
        ? notReachedError()
        : error;
    }
  }

  private async note(index: number, step: WriteStep | null): Promise<void> {
    this.steps[index] = step;
    await this.save();
  }
}

/** What is known of a thing from the tries to send it. */
export function readSteps<Data>(steps: (WriteStep | null)[]) {
  const open = steps.find((step) => step && !step.outcome);
  const { data, way } = open ?? {};

  return {
    isUncertain: !!open,
    onItsWay:
      data === undefined
        ? undefined
        : ({ data, left: way!.arrival - LONGEST_WAY } as OnItsWay<Data>),
    formerAnswer: steps[0]?.outcome?.answer,
  };
}

/** A site may also answer that it hasn't done something. The next try then does it anew. */
const isUndone = (answer: unknown): answer is SiteDone =>
  (answer as SiteDone | null)?.status === false;

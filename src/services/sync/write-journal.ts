import { isNotReached, notReachedError } from '@/services/sites/failures';
import type {
  SiteAnswerOf,
  SiteFunctionName,
  SiteParams,
} from '@/services/sites/protocol.contract';
import type { CoreSite } from '@/services/sites/site';

/** One write on the way to sending something. */
export interface WriteStep {
  function: string;
  /** Under which the site knows it. */
  key: string;
  /** The version that was sent. */
  version: string;
  /** Once it is known. */
  outcome?: { answer: unknown };
}

/**
 * Sends the writes that make up one thing, each exactly once however often the whole is tried.
 *
 * Every write is noted with a key before it leaves. When no answer came back, the next try first asks the site what
 * became of that key: a write that was done isn't sent again, and one that wasn't can't arrive late.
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
  ) {}

  /**
   * Like `write` of a site. Parameters that take an effort, such as files to upload first, come from a function, which
   * is called only when they are needed. `change` is for what creates something: it changes what an earlier version
   * has created. Without it the same write is done again, which suits those that replace what was there.
   */
  async write<Name extends SiteFunctionName>(
    wsFunction: Name,
    getParams: SiteParams<Name> | (() => Promise<SiteParams<Name>>),
    options: {
      change?(created: SiteAnswerOf<Name>, params: SiteParams<Name>): Promise<unknown>;
    } = {},
  ): Promise<SiteAnswerOf<Name>> {
    const index = this.next++;
    const former = await this.findOutcome(index, wsFunction);
    const answer = former?.answer as SiteAnswerOf<Name>;
    if (former && this.steps[index]?.version === this.version) {
      return answer;
    }

    const params = typeof getParams === 'function' ? await getParams() : getParams;
    if (former && options.change) {
      await options.change(answer, params);
      await this.note(index, { ...this.steps[index]!, version: this.version });
      return answer;
    }

    return this.send(index, wsFunction, params);
  }

  /** What became of the write at this place in an earlier try; nothing when it wasn't done. */
  private async findOutcome(index: number, name: string): Promise<{ answer: unknown } | undefined> {
    const step = this.steps[index];
    if (step?.function !== name) {
      return undefined;
    }
    if (!step.outcome && this.site.wsAvailable('core_site_get_write_outcome')) {
      const { key } = step;
      const outcome = await this.site.write('core_site_get_write_outcome', { key });
      if (outcome.done) {
        await this.note(index, { ...step, outcome: { answer: outcome.answer } });
      }
    }

    return this.steps[index]?.outcome;
  }

  private async send<Name extends SiteFunctionName>(
    index: number,
    name: Name,
    params: SiteParams<Name>,
  ): Promise<SiteAnswerOf<Name>> {
    const step = { function: name, key: crypto.randomUUID(), version: this.version };
    await this.note(index, step);
    try {
      const answer = await this.site.write(name, params, { writeKey: step.key });
      await this.note(index, { ...step, outcome: { answer } });
      return answer;
    } catch (error) {
      if (isNotReached(error)) {
        throw error;
      }
      await this.note(index, null);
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

import type {} from 'zone.js';

import { CoreCanceledError } from '@/services/errors/errors';

/**
 * Something that leads people elsewhere once a site has answered, such as a tapped link. They may give it up: then a late
 * answer opens no page, and nothing is said of a late failure.
 */
export class CoreErrand {
  private readonly end = new AbortController();
  private canBeGivenUp = true;
  private isUnderWay = true;

  /** The one to which the running code belongs, also after it has waited for something. */
  static get current(): CoreErrand | undefined {
    return Zone.current.get('errand');
  }

  /** Runs it. Fails with a `CoreCanceledError` as soon as people give it up. */
  static async run<Result>(operation: () => Promise<Result>): Promise<Result> {
    const errand = new CoreErrand();
    const zone = Zone.current.fork({ name: 'errand', properties: { errand } });
    const givenUp = new Promise<never>((_, reject) =>
      errand.whenGivenUp(() => reject(new CoreCanceledError())),
    );
    // What it has started for good, such as a service, still belongs to it afterwards.
    const work = zone.run<Promise<Result>>(operation).finally(() => (errand.isUnderWay = false));

    return Promise.race([work, givenUp]);
  }

  get isGivenUp(): boolean {
    return this.isUnderWay && this.end.signal.aborted;
  }

  giveUp(): void {
    if (this.canBeGivenUp) {
      this.end.abort();
    }
  }

  whenGivenUp(callback: () => void): void {
    this.end.signal.addEventListener('abort', callback);
  }

  /** Asked before another page opens: whether people still want it. From then on, they can't give it up. */
  mayLeadOn(): boolean {
    this.canBeGivenUp = false;

    return !this.isGivenUp;
  }
}

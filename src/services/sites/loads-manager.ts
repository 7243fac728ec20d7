import { Injectable, OnDestroy } from '@angular/core';
import { Observable, Subject } from 'rxjs';

import { nextMoment } from '@/services/util/moments';
import type { CoreSitesReadingStrategy } from './read-options';

/**
 * Lets a page and the components inside it show at once what is stored, and load again together when the site has
 * something newer. The page provides it: `providers: [CoreLoadsManager]`.
 */
@Injectable()
export class CoreLoadsManager implements OnDestroy {
  /** Fires when the site had newer answers for the latest load: the page loads again. */
  readonly onRefreshPage = new Subject<void>();

  /** The latest load, for the components inside the page. */
  currentLoad?: CoreLoadWatcher;

  private hasNewerAnswers = false;

  /** Begins a load. One that somebody asked for, by pulling, waits for the site. */
  startPageLoad(_page: unknown, isFirstLoad: boolean): CoreLoadWatcher {
    const usesStored = isFirstLoad || this.hasNewerAnswers;
    const strategy = usesStored ? undefined : { askedSince: nextMoment() };
    this.hasNewerAnswers = false;
    const load = new CoreLoadWatcher(strategy, () => {
      if (load === this.currentLoad) {
        this.hasNewerAnswers = true;
        this.onRefreshPage.next();
      }
    });
    this.currentLoad = load;

    return load;
  }

  ngOnDestroy(): void {
    this.currentLoad = undefined;
  }
}

/** One load of a page: reads what is stored first, and tells when newer answers have come. */
export class CoreLoadWatcher {
  private running = 0;
  private isOutdated = false;

  constructor(
    private readonly strategy: CoreSitesReadingStrategy | undefined,
    private readonly onNewerAnswers: () => void,
  ) {}

  /** How everything in this load is read. */
  getReadingStrategy(): CoreSitesReadingStrategy | undefined {
    return this.strategy;
  }

  /** Resolves with the first answer, and watches whether another one follows. */
  watchRequest<Answer>(request: Observable<Answer>): Promise<Answer> {
    let answers = 0;
    this.running++;

    return new Promise((resolve, reject) => {
      request.subscribe({
        next: (answer) => {
          answers++;
          resolve(answer);
        },
        complete: () => this.end(answers > 1),
        error: (error) => {
          reject(error);
          // What the site refuses now was shown a moment ago: the next load says why.
          this.end(answers > 0);
        },
      });
    });
  }

  private end(isOutdated: boolean): void {
    this.running--;
    this.isOutdated ||= isOutdated;
    if (this.isOutdated && !this.running) {
      this.isOutdated = false;
      this.onNewerAnswers();
    }
  }
}

import { signal } from '@angular/core';

import type { CoreSitesReadingStrategy } from '../sites/read-options';
import { nextMoment } from '../util/moments';
import { CoreUtils } from '../util/utils';
import { CorePagedListManager } from './paged-list-manager';
import type { CoreSiteItemsSource } from './site-items-source';

/** After so many milliseconds, what somebody has chosen before no longer shows under the name of the new choice. */
const SLOW_CHOICE = 300;

/** A list of what people collect: first as it is stored, then as the site has it. */
export class CoreSiteListManager<
  Item extends object = object,
  Source extends CoreSiteItemsSource<Item> = CoreSiteItemsSource<Item>,
> extends CorePagedListManager<Item, Source> {
  /** Whether the next page couldn't be loaded. */
  readonly hasFailed = signal(false);
  /** Whether people wait for what they have chosen. */
  readonly isChoosing = signal(false);

  /** Whether people have chosen what they see. Then they wait to hear that there is nothing. */
  isChosen = false;

  /** How often people have chosen. */
  private choices = 0;

  override setSource(source: Source): void {
    super.setSource(source);
    this.isChosen = true;
  }

  /**
   * Reads the items anew, as the site has them or as they are stored. What people choose meanwhile shows at once, made of
   * what was there before: then it is made again of what has come. The answers are here by now, so nobody is asked twice.
   */
  async read(
    readingStrategy: CoreSitesReadingStrategy = { askedSince: nextMoment() },
  ): Promise<void> {
    this.getSource().readingStrategy = readingStrategy;
    let choices: number;
    do {
      choices = this.choices;
      try {
        await this.reload();
      } catch (error) {
        // Else it is the choice that has failed, and `choose` tells so.
        if (choices === this.choices) {
          throw error;
        }
      }
    } while (choices !== this.choices);
  }

  /** Shows other items, or in another order. When they can't be had, those shown stay. */
  async choose(choice: Partial<NonNullable<Source['choice']>>): Promise<void> {
    const source = this.getSource();
    const former = source.choice;
    const chosen = { ...former, ...choice };
    if (JSON.stringify(chosen) === JSON.stringify(former)) {
      return;
    }
    source.choice = chosen;
    this.isChosen = true;
    const count = ++this.choices;
    const timer = setTimeout(() => this.isChoosing.set(true), SLOW_CHOICE);
    try {
      await this.reload();
    } catch (error) {
      if (source.choice !== chosen) {
        return;
      }
      source.returnToLoadedChoice();
      if (this.isInSight) {
        source.tellFailure(error);
      }
    } finally {
      clearTimeout(timer);
      if (count === this.choices) {
        this.isChoosing.set(false);
      }
    }
  }

  async loadMore(done: () => void): Promise<void> {
    this.hasFailed.set(!(await CoreUtils.promiseWorks(this.load())));
    done();
  }

  /** Beside the list, an item opens by itself, but never one that waits to be sent. */
  protected override getDefaultItem(): Item | undefined {
    return this.items.find((item) => !this.getSource().isUnsent(item));
  }
}

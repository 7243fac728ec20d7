import { effect, ElementRef, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, first, fromEvent, merge, type Observable, switchMap } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { CorePlatform } from '@/platform/platform';
import { hasUnsavedInput } from '@/platform/unsaved-input';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { tellReaders } from '@/services/dialogs/read-failure';
import { CoreToasts } from '@/services/dialogs/toasts';
import { listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
  STILL_GOOD,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { endsSoon } from '@/services/sync/patience';
import { CorePresent } from '@/services/time/present';
import { CoreLatest, CoreOvertakenError } from '@/services/util/latest';
import { nextMoment } from '@/services/util/moments';
import { CoreUtils } from '@/services/util/utils';

/** After so many milliseconds, people who pull hear that what is new comes later. */
const LONGEST_REFRESH = 10_000;

/** What a read gets, to pass on to the service: the account, and whether stored answers of any age serve. */
export type CorePageReadOptions = CoreSitesCommonWSOptions & { siteId: string };

export interface CorePageContentOptions<Content> {
  /** Reads all that the page shows. Called with what is stored, and then again for what the site has. */
  read(options: CorePageReadOptions, isRefresh: boolean): Promise<Content>;
  /** Brings in line what shows beside it, such as a form. Only what counts gets here, before it shows. */
  prepare?(content: Content): Promise<unknown>;
  /** Has the stored answers expire that it is made of, when somebody wants it anew. */
  expire?(siteId: string): Promise<unknown>;
  /** Whether others change it all the time: then the site is asked however young the stored answers are. */
  isLive?(): boolean;
  /** Events of the account after which it is read again. */
  rereadOn?: string[];
  /** Called once, with the first content: to tell the site that somebody looks at it. */
  seen?(content: Content, siteId: string): Promise<unknown>;
  /** The key of what people read when a failure has no text of its own. */
  failureText?: string;
}

/**
 * What a page shows, and how it comes there. Make it while the page is made; it reads once the page's inputs are known,
 * again when people come back to the page, and ends with it:
 *
 *     readonly badge = pageContent({
 *       read: (options) => AddonBadges.getBadge(this.hash, options),
 *       expire: (siteId) => AddonBadges.invalidateBadge(this.hash, siteId),
 *       rereadOn: [BADGE_CHANGED],
 *       seen: (badge, siteId) => AddonBadges.logView(badge.id, siteId),
 *     });
 *
 *     <ion-content>
 *       <ion-refresher slot="fixed" [coreRefresh]="badge" />
 *       <core-page-content [of]="badge">
 *         @if (badge.value(); as it) { <h2>{{ it.name }}</h2> }
 *       </core-page-content>
 *     </ion-content>
 *
 * It needs the imports `CorePageContentComponent` and `CoreRefreshComponent`, and none of the kit's refresher.
 */
export function pageContent<Content>(
  options: CorePageContentOptions<Content>,
): CorePageContent<Content> {
  const content = new CorePageContent(options);
  // Effects of a component run when its inputs are there.
  const start = effect(() => {
    untracked(() => void content.load());
    start.destroy();
  });
  tryAgainOnline(content.failure, () => content.load());
  if (options.rereadOn) {
    listen(options.rereadOn, () => void content.reread(), content.siteId);
  }
  // What couldn't be shown may be there by now.
  const readAgain = () =>
    content.failure() === undefined ? content.reread() : content.load({ storedFirst: false });
  content.returns.subscribe(() => void readAgain());
  content.lateAnswers.subscribe(() => void content.catchUp());

  return content;
}

/** What couldn't be read is read again when the connection returns. Call it while the page is made. */
export function tryAgainOnline(
  failure: () => string | undefined,
  tryAgain: () => Promise<unknown>,
): void {
  effect(() => {
    if (CoreNetwork.online() && untracked(failure) !== undefined) {
      untracked(() => void tryAgain());
    }
  });
}

/**
 * Emits when people look at a page again: they come back to it, the app comes to the front, or another day has begun. Call
 * it while the page is made, or what is inside it.
 */
export function returnsTo(element: HTMLElement): Observable<unknown> {
  // Some pages hold others, and nobody else hears of their events.
  const hear = (event: string) =>
    fromEvent(document, event, { capture: true }).pipe(
      filter(({ target }) => (target as Element).contains(element)),
    );
  const comesBack = hear('ionViewDidLeave').pipe(
    switchMap(() => whileShown(element, hear('ionViewDidEnter')).pipe(first())),
  );
  const isSeenAgain = whileShown(element, merge(CorePlatform.resume, CorePresent.newDay));

  return merge(comesBack, isSeenAgain).pipe(takeUntilDestroyed());
}

/**
 * Emits when a slow site has answered after people went on with what is stored; to those who are elsewhere by then, once they
 * come back. Call it while the page is made.
 */
export const lateAnswersFor = (element: HTMLElement): Observable<unknown> =>
  CoreNetwork.lateAnswers.pipe(
    switchMap(() => CoreNavigator.untilInSight(element)),
    takeUntilDestroyed(),
  );

const whileShown = (element: HTMLElement, events: Observable<unknown>) =>
  events.pipe(filter(() => !element.closest('.ion-page-hidden')));

/** The same for those who say themselves when it is read. Make it while the page is made. */
export class CorePageContent<Content> {
  readonly siteId = CoreSites.getCurrentSiteId();

  private readonly content = signal<Content | undefined>(undefined);
  private readonly reason = signal<string | undefined>(undefined);
  private readonly isWaiting = signal(true);
  private readonly count = signal(0);

  /** What there is to show; nothing until it was read. */
  readonly value = this.content.asReadonly();
  /** Why there is nothing to show. */
  readonly failure = this.reason.asReadonly();
  /** Whether people wait for something to be shown. */
  readonly isLoading = this.isWaiting.asReadonly();
  /** How often it was read, for what depends on it and isn't a part of it. */
  readonly reads = this.count.asReadonly();
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** People look at it again. Others may have written since. */
  readonly returns = returnsTo(this.element);
  /** What a slow site has answered meanwhile may be a part of it. */
  readonly lateAnswers = lateAnswersFor(this.element);

  private readonly latest = new CoreLatest();
  private hasContent = false;
  /** What was read last. */
  private arrived?: Content;
  private isSeen = false;
  /** Whether it shows something that what is stored may lack. */
  private isAhead = false;
  /** Whether something has changed while it was read for the first time. */
  private isOutdated = false;
  /** How new the content has to be. */
  private wanted?: CoreSitesReadingStrategy;

  constructor(private readonly options: CorePageContentOptions<Content>) {}

  /**
   * Reads while people wait: what is stored, and then by itself what the site has. Answers as soon as something is shown,
   * and whether that worked. "Try again" does the same.
   */
  async load({ storedFirst = true } = {}): Promise<boolean> {
    this.hide();
    this.isOutdated = false;
    const newest = this.newest();
    const isShown = await this.read({
      readingStrategy: storedFirst ? CoreSitesReadingStrategy.CACHE_FIRST : newest,
    });
    if (isShown && (storedFirst || this.isOutdated)) {
      void this.confirm(newest);
    }

    return isShown;
  }

  /** Shows that people wait, until the next read has ended. */
  hide(): void {
    this.isWaiting.set(true);
  }

  /** Reads everything anew because somebody wants it, such as by pulling. Answers whether that worked. */
  async refresh(refresher?: HTMLIonRefresherElement): Promise<boolean> {
    if (this.options.expire) {
      await CoreUtils.ignoreErrors(this.options.expire(this.siteId));
    }
    const reading = this.read({ isRefresh: true });
    if (refresher && !(await endsSoon(reading, LONGEST_REFRESH))) {
      void CoreToasts.show({ message: 'core.slowsite', translateMessage: true });
    }
    await refresher?.complete();

    return reading;
  }

  /**
   * Shows what has changed, without a word when the site can't be reached: at once what people have done on this device, and
   * then what the site has, however long that takes.
   */
  async reread(newest = this.newest()): Promise<void> {
    this.isOutdated = !this.hasContent;
    const onFailure = () => {};
    const isShown =
      this.hasContent &&
      (this.isAhead ||
        (await this.read({ readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST, onFailure })));
    if (isShown) {
      await this.confirm(newest);
    }
  }

  /** Shows what a slow site has answered after all. It isn't asked again for what is on its way. */
  async catchUp(): Promise<void> {
    await this.reread(this.wanted);
  }

  /** Shows what somebody has just changed, until it is read again. */
  change(change: (content: Content) => Content): void {
    if (this.hasContent) {
      this.isAhead = true;
      this.content.update((content) => change(content as Content));
    }
  }

  /** What the site has to be asked for now isn't asked for twice. */
  private newest(): CoreSitesReadingStrategy | undefined {
    this.wanted = this.options.isLive?.() ? { askedSince: nextMoment() } : undefined;

    return this.wanted;
  }

  private async confirm(readingStrategy?: CoreSitesReadingStrategy): Promise<void> {
    await this.read({
      readingStrategy,
      // What the site no longer shows isn't shown from this device either, but nobody loses what they are writing.
      onFailure: (error) =>
        CoreUtils.isWebServiceError(error) && !hasUnsavedInput() && this.fail(error),
    });
  }

  private async read({
    readingStrategy = this.newest(),
    isRefresh = false,
    onFailure = (error) => this.tell(error),
  }: {
    readingStrategy?: CoreSitesReadingStrategy;
    isRefresh?: boolean;
    onFailure?: (error: unknown) => unknown;
  }): Promise<boolean> {
    const { siteId, options } = this;
    // Whoever pulls wants the news, and sees meanwhile what is there.
    const strategy = readingStrategy ?? (isRefresh && !this.isWaiting() ? STILL_GOOD : undefined);
    try {
      const content = await this.latest.run(() =>
        options.read({ siteId, readingStrategy: strategy }, isRefresh),
      );
      this.arrived = content;
      await options.prepare?.(content);
      if (content !== this.arrived) {
        return false;
      }
      this.show(content);
    } catch (error) {
      if (error instanceof CoreOvertakenError) {
        return false;
      }
      onFailure(error);
      this.isWaiting.set(false);

      return false;
    }

    return true;
  }

  private show(content: Content): void {
    this.content.set(content);
    this.count.update((count) => count + 1);
    this.reason.set(undefined);
    this.isWaiting.set(false);
    this.hasContent = true;
    this.isAhead = false;
    if (this.options.seen && !this.isSeen) {
      this.isSeen = true;
      void CoreUtils.ignoreErrors(this.options.seen(content, this.siteId));
    }
  }

  /** A failure is told once: in place of the content, or in a dialog when there is content. */
  private tell(error: unknown): void {
    if (this.hasContent) {
      void tellReaders(this.element, error);
    } else {
      this.fail(error);
    }
  }

  private fail(error: unknown): void {
    const { failureText = 'core.errorloadingcontent' } = this.options;
    this.hasContent = false;
    this.content.set(undefined);
    this.reason.set(CoreDomUtils.getErrorMessage(error) ?? Translate.instant(failureText));
  }
}

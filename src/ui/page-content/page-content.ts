import { effect, ElementRef, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreLatest, CoreOvertakenError } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';

/** What a read gets, to pass on to the service: the account, and whether stored answers of any age serve. */
export type CorePageReadOptions = CoreSitesCommonWSOptions & { siteId: string };

export interface CorePageContentOptions<Content> {
  /** Reads all that the page shows. Called with what is stored, and then again for what the site has. */
  read(options: CorePageReadOptions, isRefresh: boolean): Promise<Content>;
  /** Has the stored answers expire that it is made of, when somebody wants it anew. */
  expire?(siteId: string): Promise<unknown>;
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
  inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.addEventListener(
    'ionViewDidEnter',
    () => void content.comeBack(),
  );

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

  private readonly latest = new CoreLatest();
  private hasContent = false;
  private isSeen = false;
  /** Whether it shows something that what is stored may lack. */
  private isAhead = false;
  /** Whether people have left the page, so that whoever enters it comes back. */
  private wasLeft = false;

  constructor(private readonly options: CorePageContentOptions<Content>) {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Some pages hold others, and nobody else hears of their events.
    fromEvent(document, 'ionViewDidLeave', { capture: true })
      .pipe(takeUntilDestroyed())
      .subscribe(({ target }) => {
        this.wasLeft ||= (target as Element).contains(element);
      });
  }

  /**
   * Reads while people wait: what is stored, and then by itself what the site has. Answers as soon as something is shown,
   * and whether that worked. "Try again" does the same.
   */
  async load({ storedFirst = true } = {}): Promise<boolean> {
    this.hide();
    const isShown = await this.read({
      readingStrategy: storedFirst ? CoreSitesReadingStrategy.CACHE_FIRST : undefined,
    });
    if (isShown && storedFirst) {
      void this.confirm();
    }

    return isShown;
  }

  /** Shows that people wait, until the next read has ended. */
  hide(): void {
    this.isWaiting.set(true);
  }

  /** Reads everything anew because somebody wants it, such as by pulling. Answers whether that worked. */
  async refresh(refresher?: HTMLIonRefresherElement): Promise<boolean> {
    try {
      if (this.options.expire) {
        await CoreUtils.ignoreErrors(this.options.expire(this.siteId));
      }

      return await this.read({ isRefresh: true });
    } finally {
      await refresher?.complete();
    }
  }

  /**
   * Shows what has changed, without a word when that fails: at once what people have done on this device, and then what the
   * site has, however long that takes.
   */
  async reread(): Promise<void> {
    const onFailure = () => {};
    const isShown =
      this.hasContent &&
      (this.isAhead ||
        (await this.read({ readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST, onFailure })));
    if (isShown) {
      await this.read({ onFailure });
    }
  }

  /** For the moment when people enter the page: others may have written since they left it. */
  async comeBack(): Promise<void> {
    if (this.wasLeft) {
      await this.reread();
    }
  }

  /** Shows what somebody has just changed, until it is read again. */
  change(change: (content: Content) => Content): void {
    if (this.hasContent) {
      this.isAhead = true;
      this.content.update((content) => change(content as Content));
    }
  }

  private async confirm(): Promise<void> {
    await this.read({
      // What the site no longer shows isn't shown from this device either.
      onFailure: (error) => CoreUtils.isWebServiceError(error) && this.fail(error),
    });
  }

  private async read({
    readingStrategy,
    isRefresh = false,
    onFailure = (error) => this.tell(error),
  }: {
    readingStrategy?: CoreSitesReadingStrategy;
    isRefresh?: boolean;
    onFailure?: (error: unknown) => unknown;
  }): Promise<boolean> {
    const { siteId, options } = this;
    try {
      const content = await this.latest.run(() =>
        options.read({ siteId, readingStrategy }, isRefresh),
      );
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
      void CoreDomUtils.showErrorModal(error);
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

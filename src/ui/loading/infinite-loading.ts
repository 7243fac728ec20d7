import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  OnChanges,
  output,
  signal,
  SimpleChanges,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonInfiniteScrollContent } from '@ionic/angular/ion-infinite-scroll-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

import { findFocused, focusForReading, isShown } from '@/services/navigation/focus-place';
import { CoreWait } from '@/services/util/wait';
import { findPageScroll } from './page-scroll';

/** The next page is loaded when less than this part of the view is left below. */
const THRESHOLD = 0.15;
/** New items need a moment to get their height. */
const SETTLE_MS = 400;

/**
 * Asks for the next page of a list when somebody gets near its end, or asks for it. The screen calls the callback when
 * its load has ended, well or not, after updating `enabled` and `error`.
 */
@Component({
  selector: 'core-infinite-loading',
  templateUrl: './infinite-loading.html',
  styles: `
    :host {
      display: block;
    }
    ion-button {
      width: calc(100% - 2 * var(--space-4));
      margin-block: var(--space-4);
    }
    .spinner {
      display: grid;
      place-items: center;
      min-height: calc(var(--target) + 2 * var(--space-4));
    }
  `,
  imports: [
    IonButton,
    IonInfiniteScroll,
    IonInfiniteScrollContent,
    IonSpinner,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreInfiniteLoadingComponent implements OnChanges {
  /** Whether there is more to load. */
  readonly enabled = input(false, { transform: booleanAttribute });
  /** Whether the last load failed. */
  readonly error = input(false, { transform: booleanAttribute });
  /** Where it stands: "top" serves lists that grow upwards. */
  readonly position = input<'bottom' | 'top'>('bottom');
  readonly action = output<() => void>();

  protected readonly loadingMore = signal(false);
  protected readonly loadingForced = signal(false);

  /** What has come into the page since somebody asked for more. */
  private readonly newNodes = new Set<Node>();
  private readonly changes = new MutationObserver((changes) => {
    for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
      this.newNodes.add(node);
    }
  });

  private readonly infiniteScroll = viewChild.required(IonInfiniteScroll, { read: ElementRef });
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** The kit's control that notices the scrolling. */
  get infiniteScrollElement(): HTMLIonInfiniteScrollElement {
    return this.infiniteScroll().nativeElement;
  }

  ngOnChanges({ enabled }: SimpleChanges): void {
    if (enabled && this.enabled() && this.position() === 'bottom') {
      // What comes first shouldn't wait for what nobody sees yet. Whoever scrolls meanwhile gets the next page at once.
      void CoreWait.wait(SETTLE_MS).then(() => this.loadIfNear());
    }
  }

  /** Loads a page if the end of the list is near, as after the list has become shorter. */
  async fireInfiniteScrollIfNeeded(): Promise<void> {
    await this.loadIfNear();
  }

  /** Loads a page, unless one is being loaded. `forced`: somebody asked for it. */
  loadMore(forced = false): void {
    if (!this.loadingMore()) {
      this.loadingMore.set(true);
      this.loadingForced.set(forced);
      this.action.emit(() => void this.end());
    }
  }

  /** Loads a page for whoever scrolls. With the Tab key, people may be on their way past the list: they have the button. */
  protected async noteScroll(): Promise<void> {
    if (this.followsFocus()) {
      await this.infiniteScrollElement.complete();
    } else {
      this.loadMore();
    }
  }

  /** Loads a page for whoever asks for it, and leads the keyboard's focus on to what has come. */
  protected loadForReader(): void {
    focusForReading(this.element);
    this.newNodes.clear();
    this.changes.observe(this.element.closest('ion-content') ?? document.body, {
      childList: true,
      subtree: true,
    });
    this.loadMore(true);
  }

  /** Ends the load at once. */
  async completeLoadMore(): Promise<void> {
    if (this.loadingForced()) {
      this.changes.disconnect();
      this.leadOn();
    }
    this.loadingMore.set(false);
    this.loadingForced.set(false);
    await this.infiniteScrollElement.complete?.();
    await this.loadIfNear();
  }

  /** Whether the page scrolls since the focus moves on in it. */
  private followsFocus(): boolean {
    const page = this.element.closest('ion-content');
    if (!page?.contains(document.activeElement)) {
      return false;
    }
    const focused = findFocused();
    const { top, bottom } = focused.getBoundingClientRect();

    return (
      focused.matches(':focus-visible:not(input, textarea)') && bottom > 0 && top < innerHeight
    );
  }

  /** To the new row beside the place where the button was, unless people have gone elsewhere. */
  private leadOn(): void {
    const first = [...this.newNodes].find(
      (node) => node.isConnected && !this.element.contains(node) && node instanceof HTMLElement,
    );
    const rows = [...(first?.parentElement?.children ?? [])].filter((row) =>
      this.newNodes.has(row),
    );
    const row = rows.at(this.position() === 'top' ? -1 : 0);
    const shown = row && [row, ...row.querySelectorAll('*')].find(isShown);
    if (shown && this.element.matches(':focus-within')) {
      focusForReading(shown as HTMLElement);
    }
  }

  private async end(): Promise<void> {
    await CoreWait.wait(SETTLE_MS);
    await this.completeLoadMore();
  }

  private async loadIfNear(): Promise<void> {
    const page = this.canLoad() && (await findPageScroll(this.element));
    if (!page) {
      return;
    }
    await CoreWait.nextTick();
    await CoreWait.waitFor(() => page.scrollHeight > page.clientHeight, { timeout: 1000 });

    const { scrollHeight, scrollTop, offsetHeight } = page;
    const above = scrollTop - this.element.offsetHeight;
    const below = scrollHeight - this.element.offsetHeight - scrollTop - offsetHeight;
    const distance = this.position() === 'top' ? above : below;
    if (distance < THRESHOLD * offsetHeight && this.canLoad()) {
      this.loadMore();
    }
  }

  private canLoad(): boolean {
    return this.enabled() && !this.error() && !this.loadingMore() && this.element.isConnected;
  }
}

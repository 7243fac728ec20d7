import { Directive, OnInit, type Signal } from '@angular/core';

import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreUtils } from '@/services/util/utils';
import { CorePageContent, tryAgainOnline } from './page-content';

/**
 * What the pages of courses and activities have in common: the first load, another try after an error or when the
 * connection returns, and pulling to refresh. What is shown stays when a refresh fails. A subclass answers what the page
 * shows in `fetchContent`, as one record, and shows `content()`. Other pages have a `pageContent`.
 */
@Directive()
export abstract class CoreCoursePageLoad<Content = unknown> implements OnInit {
  private readonly pageLoad = new CorePageContent<Content>({
    read: ({ readingStrategy }, isRefresh) => this.fetchContent(isRefresh, readingStrategy),
    prepare: (content) => this.prepare(content),
    expire: () => this.invalidateContent(),
    isLive: () => this.isLive,
  });

  /** What `fetchContent` has answered; nothing until then. */
  readonly content: Signal<Content | undefined> = this.pageLoad.value;

  /** How often it was read. */
  readonly reads = this.pageLoad.reads;

  /** Whether others change it all the time: then what is stored shows at once, and by itself what the site has now. */
  protected readonly isLive: boolean = false;
  /** Whether what is stored shows at once, however old, and then by itself what is newer. */
  protected readonly showsStoredFirst: boolean = false;

  constructor() {
    tryAgainOnline(this.pageLoad.failure, () => this.tryAgain());
    this.pageLoad.returns.subscribe(() => {
      if (this.errorMessage !== undefined) {
        // It may be there by now.
        void this.load(false);
      } else if (this.isLive) {
        void this.comeBack();
      }
    });
    this.pageLoad.lateAnswers.subscribe(() => void this.catchUp());
  }

  /** Reads what the page shows; with `refresh`, because somebody wants it anew. */
  protected abstract fetchContent(
    refresh?: boolean,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<Content>;
  /** Brings in line what shows beside the content, such as a form, before it shows. */
  protected async prepare(_content: Content): Promise<void> {}
  /** Has the stored answers expire that the page is made of. */
  protected abstract invalidateContent(): Promise<unknown>;
  /** What can wait until the content is shown. */
  protected async afterLoad(): Promise<void> {}

  get loaded(): boolean {
    return !this.pageLoad.isLoading();
  }

  /** Why there is nothing to show. */
  get errorMessage(): string | undefined {
    return this.pageLoad.failure();
  }

  async ngOnInit(): Promise<void> {
    await this.load();
  }

  async tryAgain(): Promise<void> {
    await this.load();
  }

  protected async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    this.noteRead(await this.pageLoad.refresh(refresher));
  }

  /** Reads everything anew, while people wait for it. */
  protected async startAnew(): Promise<void> {
    this.pageLoad.hide();
    await this.refresh();
  }

  /** Shows what has changed, without a word when that fails. */
  protected async loadAgain(): Promise<void> {
    await this.pageLoad.reread();
  }

  /** People look at the page again, and others may have written meanwhile. */
  protected async comeBack(): Promise<void> {
    await this.loadAgain();
  }

  /** A slow site has answered after people went on with what is stored. */
  protected async catchUp(): Promise<void> {
    await this.pageLoad.catchUp();
  }

  private async load(storedFirst = this.isLive || this.showsStoredFirst): Promise<void> {
    this.noteRead(await this.pageLoad.load({ storedFirst }));
  }

  private noteRead(isRead: boolean): void {
    if (isRead) {
      void CoreUtils.ignoreErrors(this.afterLoad());
    }
  }
}

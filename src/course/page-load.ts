import { Directive, OnInit } from '@angular/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreUtils } from '@/services/util/utils';

/**
 * What the pages of courses and activities have in common: the first load, another try after an error, and pulling to
 * refresh. What is shown stays when a refresh fails.
 */
@Directive()
export abstract class CoreCoursePageLoad implements OnInit {
  loaded = false;
  /** Why there is nothing to show. */
  errorMessage?: string;

  private hasContent = false;

  /** Reads what the page shows; with `refresh`, because somebody wants it anew. */
  protected abstract fetchContent(refresh?: boolean): Promise<void>;
  /** Has the stored answers expire that the page is made of. */
  protected abstract invalidateContent(): Promise<unknown>;
  /** What can wait until the content is shown. */
  protected async afterLoad(): Promise<void> {}

  async ngOnInit(): Promise<void> {
    await this.load();
  }

  async tryAgain(): Promise<void> {
    this.loaded = false;
    await this.load();
  }

  protected async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    try {
      await CoreUtils.ignoreErrors(this.invalidateContent());
      await this.load(true);
    } finally {
      await refresher?.complete();
    }
  }

  /** Shows what has changed, without a word when that fails. */
  protected async loadAgain(): Promise<void> {
    if (this.hasContent) {
      await CoreUtils.ignoreErrors(this.fetchContent());
    }
  }

  private async load(refresh = false): Promise<void> {
    try {
      await this.fetchContent(refresh);
      this.hasContent = true;
      this.errorMessage = undefined;
      void CoreUtils.ignoreErrors(this.afterLoad());
    } catch (error) {
      if (this.hasContent) {
        void CoreDomUtils.showErrorModal(error);
      } else {
        this.errorMessage = CoreDomUtils.getErrorMessage(error) ?? '';
      }
    }
    this.loaded = true;
  }
}

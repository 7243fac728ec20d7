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

  /** Reads what the page shows. */
  protected abstract fetchContent(): Promise<void>;
  /** Has the stored answers expire that the page is made of. */
  protected abstract invalidateContent(): Promise<unknown>;

  async ngOnInit(): Promise<void> {
    await this.load();
  }

  protected async tryAgain(): Promise<void> {
    this.loaded = false;
    await this.load();
  }

  protected async refresh(refresher: HTMLIonRefresherElement): Promise<void> {
    try {
      await this.invalidateContent();
      await this.load();
    } finally {
      await refresher.complete();
    }
  }

  /** Shows what has changed, without a word when that fails. */
  protected async loadAgain(): Promise<void> {
    if (this.hasContent) {
      await CoreUtils.ignoreErrors(this.fetchContent());
    }
  }

  private async load(): Promise<void> {
    try {
      await this.fetchContent();
      this.hasContent = true;
      this.errorMessage = undefined;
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

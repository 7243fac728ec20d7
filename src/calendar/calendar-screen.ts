import { Directive, OnDestroy } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { CorePlatform } from '@/platform/platform';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';

/** What the calendar's pages have in common. They read again when somebody comes back: plans change on other devices. */
@Directive()
export abstract class AddonCalendarScreen implements OnDestroy {
  protected readonly siteId = CoreSites.getCurrentSiteId();
  /** Tells what this page has found out itself. */
  protected readonly source = crypto.randomUUID();
  /** That for which the page was opened. The site home is none: what is planned there is for everybody. */
  protected readonly courseId = ownCourse(CoreNavigator.getRouteNumberParam('courseId'));
  protected isBusy = true;
  protected readonly refresh = (isAsked: boolean) => this.doRefresh(isAsked);

  private isShown = false;
  private hasBeenLeft = false;
  private readonly returns = CorePlatform.resume.subscribe(() => this.onReturn());

  ionViewDidEnter(): void {
    this.isShown = true;
    if (this.hasBeenLeft) {
      this.onReturn();
    }
  }

  ionViewDidLeave(): void {
    this.isShown = false;
    this.hasBeenLeft = true;
  }

  ngOnDestroy(): void {
    this.returns.unsubscribe();
  }

  protected get isOnline(): boolean {
    return CoreNetwork.isOnline();
  }

  protected async pullToRefresh(refresher: HTMLIonRefresherElement): Promise<void> {
    await this.doRefresh();
    await refresher.complete();
  }

  /** Sends what waits here, and reads again. */
  protected abstract doRefresh(isAsked?: boolean): Promise<void>;

  protected abstract readAgain(): Promise<void>;

  private onReturn(): void {
    if (this.isShown && !this.isBusy && this.isOnline) {
      void this.readAgain();
    }
  }
}

const ownCourse = (id?: number) => (id === CoreSites.getCurrentSiteHomeId() ? undefined : id);

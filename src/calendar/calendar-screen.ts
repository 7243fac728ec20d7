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
  protected readonly refresh = (isAsked: boolean) => this.doRefresh(isAsked);

  private isShown = false;
  private hasBeenLeft = false;
  private isReading = true;
  /** Whether a slow site has answered after what is stored was read. */
  private isOutdated = false;
  private readonly subscriptions = CorePlatform.resume.subscribe(() => this.onReturn());

  constructor() {
    this.subscriptions.add(
      CoreNetwork.lateAnswers.subscribe(() => {
        this.isOutdated = true;
        this.onReturn();
      }),
    );
  }

  protected get isBusy(): boolean {
    return this.isReading;
  }

  protected set isBusy(isBusy: boolean) {
    this.isReading = isBusy;
    if (this.isOutdated) {
      this.onReturn();
    }
  }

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
    this.subscriptions.unsubscribe();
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
      this.isOutdated = false;
      void this.readAgain();
    }
  }
}

const ownCourse = (id?: number) => (id === CoreSites.getCurrentSiteHomeId() ? undefined : id);

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import type { CoreRefreshable } from '@/ui/page-content/refresh';
import type { CoreSitePluginsPluginContentComponent } from './plugin-content';

/** The base of what fills a page with a plug-in's content: its script hears of people's coming and going, and may keep them. */
export abstract class CoreSitePluginsContentHost implements CorePageWithInput, CoreRefreshable {
  abstract readonly content: () => CoreSitePluginsPluginContentComponent | undefined;
  abstract readonly ptrEnabled: () => boolean;

  /** Whether pulling has to wait, or is off. */
  isLoading(): boolean {
    return !this.content()?.dataLoaded() || !this.ptrEnabled();
  }

  async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    try {
      await this.content()?.refreshContent(false);
    } finally {
      await refresher?.complete();
    }
  }

  callComponentFunction(name: string, params?: unknown[]): unknown {
    return this.content()?.callComponentFunction(name, params);
  }

  takesInput(): boolean {
    return !!this.content()?.view?.['canLeave'];
  }

  async canLeave(): Promise<boolean> {
    try {
      return !!((await this.callComponentFunction('canLeave')) ?? true);
    } catch (error) {
      // A script that has asked people fails when they want to stay. A broken one mustn't lock them in.
      return !CoreDomUtils.isCanceledError(error) && this.askToLeave();
    }
  }

  ionViewWillEnter(): void {
    this.callComponentFunction('ionViewWillEnter');
  }

  ionViewDidEnter(): void {
    this.callComponentFunction('ionViewDidEnter');
  }

  ionViewWillLeave(): void {
    this.callComponentFunction('ionViewWillLeave');
  }

  ionViewDidLeave(): void {
    this.callComponentFunction('ionViewDidLeave');
  }

  private askToLeave(): Promise<boolean> {
    return CoreDomUtils.showLeaveConfirm('core.confirmleaveunknownchanges').then(
      () => true,
      () => false,
    );
  }
}

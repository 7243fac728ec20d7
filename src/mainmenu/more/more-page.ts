import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreMainMenuDisplayData } from '@/services/delegates/main-menu-delegate';
import { CoreQRScan } from '@/services/device/qr-scan';
import { CoreContentViewer } from '@/services/dialogs/content-viewer';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { toMarkup } from '@/services/text/typed-text';
import { CoreUrl } from '@/services/text/url';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLinkDirective } from '@/ui/link/link';
import { visitLink } from '@/ui/link/visit-link';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import type { CoreMainMenuCustomItem } from '../custom-items';
import { CoreEntryBadgeComponent } from '../entry-badge';
import { CoreMainMenu } from '../main-menu';
import { CoreMainMenuUserButtonComponent } from '../user-menu/user-button';

const ADDRESS = /^[^:]{2,}:\/\/\S+$/;

/** All that has no tab of its own. */
@Component({
  selector: 'page-core-mainmenu-more',
  templateUrl: './more-page.html',
  imports: [
    CoreBackButton,
    CoreEmptyBoxComponent,
    CoreEntryBadgeComponent,
    CoreLinkDirective,
    CoreLoadingComponent,
    CoreMainMenuUserButtonComponent,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonTitle,
    IonToolbar,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreMainMenuMorePage implements OnInit {
  handlers: CoreMainMenuDisplayData[] = [];
  handlersLoaded = false;
  customItems: CoreMainMenuCustomItem[] = [];
  readonly showScanQR = computed(
    () =>
      CoreQRScan.canScanQR() &&
      !CoreSites.getCurrentSite()?.isFeatureDisabled('CoreMainMenuDelegate_QrReader'),
  );

  constructor() {
    listen([CoreEvents.LANGUAGE_CHANGED, CoreEvents.SITE_UPDATED], () =>
      this.loadCustomMenuItems(),
    );
    CoreMainMenu.getEntries()
      .pipe(takeUntilDestroyed())
      .subscribe(({ others }) => {
        this.handlers = others;
        this.handlersLoaded = true;
      });
  }

  ngOnInit(): void {
    void this.loadCustomMenuItems();
    CoreSites.loginNavigationFinished();
  }

  /** In wide windows the menu has few entries left for this page, and a footer would be far from them. */
  protected get hasSideMenu(): boolean {
    return CoreMainMenu.tabsPlacement === 'side';
  }

  async openHandler({ page, pageParams }: CoreMainMenuDisplayData): Promise<void> {
    await CoreNavigator.navigateToSitePath(page, { params: pageParams });
  }

  async openItem({ label, url }: CoreMainMenuCustomItem): Promise<void> {
    await CoreContentViewer.openIframeViewer(label, url);
  }

  async openSettings(): Promise<void> {
    await CoreNavigator.navigateToSitePath('settings');
  }

  /** Opens a scanned address as a tapped link would; shows any other text. */
  async scanQR(): Promise<void> {
    const text = await CoreQRScan.scanQRWithUrlHandling();
    if (!text) {
      return;
    }

    if (ADDRESS.test(text) && CoreUrl.isAllowed(text, 'link')) {
      await visitLink(text, { checkRoot: true, openBrowserRoot: true });
    } else {
      const title = Translate.instant('core.qrscanner');
      // With all its lines, signs and blanks: it may be a password. In one, "$$" begins no formula.
      const markup = toMarkup(text).replace(/(?<=^|<br>) | (?= )/g, '&nbsp;');
      const content = `<span class="mathjax_ignore">${markup}</span>`;
      await CoreContentViewer.viewText(title, content, { displayCopyButton: true });
    }
  }

  private async loadCustomMenuItems(): Promise<void> {
    this.customItems = await CoreMainMenu.getCustomMenuItems();
  }
}

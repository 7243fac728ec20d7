import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

import { CoreCollapsibleFooterDirective } from '@/ui/collapsible/collapsible-footer';
import { CoreCollapsibleTitleDirective } from '@/ui/collapsible/collapsible-title';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreNavBarButtonsComponent } from '@/ui/navbar-buttons/navbar-buttons';
import { CoreTabComponent } from '@/ui/tabs/tab';
import { CoreTabsComponent } from '@/ui/tabs/tabs';

/** What surrounds the content of a page: large titles, tabs, header menus and footers that make room for reading. */
@Component({
  selector: 'gallery-pages',
  templateUrl: './pages.html',
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-6);
    }
    .ion-page {
      position: relative;
      flex: 1 1 20rem;
      height: 32rem;
      border: var(--hairline);
    }
    .title {
      padding: var(--space-2) var(--space-4) var(--space-4);
    }
    .text {
      padding: var(--space-4);
    }
  `,
  imports: [
    CoreCollapsibleFooterDirective,
    CoreCollapsibleTitleDirective,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreLinkDirective,
    CoreNavBarButtonsComponent,
    CoreTabComponent,
    CoreTabsComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryPagesComponent {
  readonly paragraphs = Array.from({ length: 12 }, (_, index) => index + 1);
  showsDownloads = true;
  isBusy = false;

  async synchronise(close: () => void): Promise<void> {
    this.isBusy = true;
    setTimeout(() => {
      this.isBusy = false;
      close();
    }, 1500);
  }
}

import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { parseUrl } from '@/services/text/parse-url';
import { CoreBackButton } from '../back-button/back-button';
import { CoreIframeComponent } from '../iframe/iframe';

/** A page of the web as a screen of the app. `CoreContentViewer.openIframeViewer` opens it. */
@Component({
  selector: 'core-viewer-iframe',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-back-button [text]="'core.back' | translate" />
        </ion-buttons>
        <ion-title>
          <h1>{{ title }}</h1>
          @if (host) {
            <span class="host">{{ host }}</span>
          }
        </ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      @if (title !== undefined && url) {
        <core-iframe [src]="url" [allowAutoLogin]="autoLogin" />
      }
    </ion-content>
  `,
  styles: `
    .host {
      display: block;
      color: var(--text-quiet);
      font-size: var(--text-small);
      font-weight: normal;
    }
  `,
  imports: [
    CoreBackButton,
    CoreIframeComponent,
    IonButtons,
    IonContent,
    IonHeader,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreViewerIframePage {
  // Only the app can give them: an address that brings its own would show any page of the web under any title.
  readonly title = CoreNavigator.getGivenParam('title');
  readonly url = CoreNavigator.getGivenParam('url');
  readonly autoLogin = CoreNavigator.getGivenParam<boolean>('autoLogin') ?? true;
  /** Whose page it is, when it isn't the site's. */
  readonly host =
    this.url && !CoreSites.getCurrentSite()?.containsUrl(this.url)
      ? parseUrl(this.url)?.host
      : undefined;

  constructor() {
    if (this.title === undefined || !this.url) {
      void CoreDomUtils.showErrorModal('core.cannotopenpage', true);
      void CoreNavigator.back();
    }
  }
}

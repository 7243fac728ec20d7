import { ChangeDetectionStrategy, Component, computed, inject, viewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CoreSitePluginsContentHost } from '../content/content-host';
import { CoreSitePluginsMissingComponent } from '../content/missing';
import type { CoreSitePluginsPageParams } from '../content/open-content';
import { CoreSitePluginsPluginContentComponent } from '../content/plugin-content';
import { isPulledToRefresh, titleOf } from '../handler';
import { CoreSitePlugins } from '../siteplugins';

/** What a method of a plug-in renders, as a page of its own or as a tab of the home screen. */
@Component({
  selector: 'page-core-site-plugins-plugin',
  template: `
    @if (!isTab) {
      <ion-header>
        <ion-toolbar>
          <ion-buttons slot="start">
            <ion-back-button [text]="'core.back' | translate" />
          </ion-buttons>
          <ion-title>
            @if (title(); as title) {
              <h1>{{ title | translate }}</h1>
            }
          </ion-title>
        </ion-toolbar>
      </ion-header>
    }
    <ion-content>
      <ion-refresher slot="fixed" [coreRefresh]="this" />
      @if (handler(); as handler) {
        <core-site-plugins-plugin-content
          class="module-page reading-width"
          [class]="component"
          [component]="component"
          [method]="method"
          [args]="args"
          [preSets]="preSets"
          [initResult]="handler.initResult"
          [data]="jsData"
          [pageTitle]="title()"
        />
      } @else {
        <core-site-plugins-missing />
      }
    </ion-content>
  `,
  styleUrl: '../../course/module/module-page.scss',
  imports: [
    CoreBackButton,
    CoreRefreshComponent,
    CoreSitePluginsMissingComponent,
    CoreSitePluginsPluginContentComponent,
    IonButtons,
    IonContent,
    IonHeader,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreSitePluginsPluginPage extends CoreSitePluginsContentHost {
  readonly content = viewChild(CoreSitePluginsPluginContentComponent);

  protected readonly isTab = !!CoreNavigator.getRouteData(inject(ActivatedRoute))['isTab'];
  protected readonly component = CoreNavigator.getRouteParam('component') ?? '';
  protected readonly method = CoreNavigator.getRouteParam('method') ?? '';
  protected readonly args = getRecord('args');
  protected readonly jsData = getRecord('jsData');
  protected readonly preSets = getRecord('preSets');
  private readonly handlerName = getRecord('initResult')?.handlerName;
  private readonly givenTitle = CoreNavigator.getRouteParam('title');
  private readonly givenPtrEnabled = CoreNavigator.getRouteBooleanParam('ptrEnabled');

  /** The one that runs now: what the page was opened with has lost its functions after a reload. */
  protected readonly handler = CoreSitePlugins.follow(
    ({ name, plugin, handlerSchema }) =>
      name === this.handlerName ||
      (!this.handlerName &&
        plugin.component === this.component &&
        handlerSchema.method === this.method),
    // A script may open content of its own without naming a handler.
    ({ plugin }) => !this.handlerName && plugin.component === this.component,
  );
  /** The one whose own page this is. What it says of that isn't meant for what its scripts open. */
  private readonly owner = computed(() => {
    const handler = this.handler();

    return !this.handlerName && handler?.handlerSchema.method === this.method ? handler : undefined;
  });
  protected readonly title = computed(() => {
    const owner = this.owner();

    return this.givenTitle ?? (owner && titleOf(owner));
  });
  readonly ptrEnabled = computed(() => this.givenPtrEnabled ?? isPulledToRefresh(this.owner()));
}

/** Anybody can write texts into an address, but records come only from the app. */
function getRecord<Name extends 'args' | 'jsData' | 'preSets' | 'initResult'>(name: Name) {
  const value = CoreNavigator.getRouteParam<CoreSitePluginsPageParams[Name]>(name);

  return typeof value === 'object' ? value : undefined;
}

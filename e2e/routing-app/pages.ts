import { ChangeDetectionStrategy, Component, OnDestroy } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormsModule } from '@angular/forms';
import {
  IonButton,
  IonButtons,
  IonContent,
  IonHeader,
  IonTabBar,
  IonTabButton,
  IonTabs,
  IonTitle,
  IonToolbar,
} from '@ionic/angular';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { CoreTabsOutletComponent } from '@/ui/tabs-outlet/tabs-outlet';
import { PageState, SamplePage } from './page-state';

const changeDetection = ChangeDetectionStrategy.Eager;
const PAGE = [CoreBackButton, IonButtons, IonContent, IonHeader, IonTitle, IonToolbar];

@Component({
  selector: 'page-main',
  template: `
    <ion-tabs>
      <ion-tab-bar slot="bottom" (ionTabButtonClick)="select($event)">
        @for (tab of ['home', 'tools', 'messages']; track tab) {
          <ion-tab-button [tab]="tab" [selected]="tab === navigator.getCurrentMainMenuTab()">
            {{ tab }}
          </ion-tab-button>
        }
      </ion-tab-bar>
    </ion-tabs>
  `,
  imports: [IonTabBar, IonTabButton, IonTabs],
  changeDetection,
})
export class MainPage {
  protected readonly navigator = CoreNavigator;

  constructor() {
    CoreNavigator.pageChanges.pipe(takeUntilDestroyed()).subscribe((path) => {
      if (path === '/main') {
        void CoreNavigator.openInnerPage('/main/home', { insteadOf: path });
      }
    });
  }

  protected select(event: Event): void {
    event.stopPropagation();
    void CoreNavigator.selectMainMenuTab((event as CustomEvent<{ tab: string }>).detail.tab);
  }
}

/** A page with a header and nothing else, for whatever needs no more. */
@Component({
  selector: 'page-plain',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button /></ion-buttons>
        <ion-title>Plain</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content><page-state [page]="this" /></ion-content>
  `,
  imports: [...PAGE, PageState],
  changeDetection,
})
export class PlainPage extends SamplePage {}

/** Without a header, inside another page. */
@Component({
  selector: 'page-inner',
  template: '<ion-content><page-state [page]="this" /></ion-content>',
  imports: [IonContent, PageState],
  changeDetection,
})
export class InnerPage extends SamplePage {}

/** With two inner tabs, of which a course's first one holds a list. */
@Component({
  selector: 'page-tabs',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button /></ion-buttons>
        <ion-title>Tabs</ion-title>
        <ion-button
          slot="end"
          (click)="tabs[0].pageParams.record.name = 'changed'; outlet.selectByIndex(0)"
        >
          Change
        </ion-button>
      </ion-toolbar>
    </ion-header>
    <ion-content [scrollY]="false">
      <core-tabs-outlet #outlet [tabs]="tabs" [hideUntil]="true" />
    </ion-content>
  `,
  imports: [...PAGE, CoreTabsOutletComponent, IonButton],
  changeDetection,
})
export class TabsPage extends SamplePage implements OnDestroy {
  private readonly path = CoreNavigator.getCurrentPath();
  private readonly plainPath = this.path.replace(/(\/deep)+/, '');

  protected readonly tabs = ['first', 'second'].map((name) => ({
    page: `${this.path}/${name}`,
    title: name,
    pageParams: { record: { name } },
  }));

  constructor() {
    super();
    CoreNavigator.increaseRouteDepth(this.plainPath);
  }

  ngOnDestroy(): void {
    CoreNavigator.decreaseRouteDepth(this.plainPath);
  }
}

@Component({
  selector: 'page-list',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button /></ion-buttons>
        <ion-title>List</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content [scrollY]="false">
      <core-split-view #splitView>
        @for (id of [1, 2, 3]; track id) {
          <ion-button (click)="open(id + '', splitView)">Item {{ id }}</ion-button>
        }
        <ion-button (click)="open('edit/1', splitView)">Edit</ion-button>
        <page-state [page]="this" />
      </core-split-view>
    </ion-content>
  `,
  imports: [...PAGE, CoreSplitViewComponent, IonButton, PageState],
  changeDetection,
})
export class ListPage extends SamplePage {
  private readonly path = CoreNavigator.getCurrentPath();

  protected open(item: string, splitView: CoreSplitViewComponent): void {
    void CoreNavigator.navigate(`${this.path}/${item}`, { reset: splitView.isWide });
  }
}

/** Asks before its text is lost. */
@Component({
  selector: 'page-form',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button /></ion-buttons>
        <ion-title>Form</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <input aria-label="Text" [(ngModel)]="text" />
      <page-state [page]="this" />
    </ion-content>
  `,
  imports: [...PAGE, FormsModule, PageState],
  changeDetection,
})
export class FormPage extends SamplePage {
  protected text = '';

  async canLeave(): Promise<boolean> {
    if (this.text) {
      await CoreDomUtils.showConfirm('Leave?', undefined, 'Leave', 'Stay');
    }

    return true;
  }
}

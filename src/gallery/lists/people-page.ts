import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  OnDestroy,
  viewChild,
} from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CorePagedListManager } from '@/services/lists/paged-list-manager';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { GalleryPeopleSource } from './people-source';

/** A list that loads page by page, beside its items where there is room. */
@Component({
  selector: 'page-gallery-people',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button text="Back" /></ion-buttons>
        <ion-title><h1>Participants</h1></ion-title>
      </ion-toolbar>
    </ion-header>
    <core-split-view [empty]="people.empty">
      <ion-content>
        <core-loading [hideUntil]="people.loaded">
          <ion-list>
            @for (person of people.items; track person.id) {
              <ion-item
                button
                detail
                [attr.aria-current]="people.getItemAriaCurrent(person)"
                (click)="people.select(person)"
              >
                <core-user-avatar slot="start" [user]="person" [linkProfile]="false" />
                <ion-label>{{ person.fullname }}</ion-label>
              </ion-item>
            }
          </ion-list>
          <core-infinite-loading
            [enabled]="people.loaded && !people.completed"
            (action)="loadMore($event)"
          />
        </core-loading>
      </ion-content>
    </core-split-view>
  `,
  imports: [
    CoreBackButton,
    CoreInfiniteLoadingComponent,
    CoreLoadingComponent,
    CoreSplitViewComponent,
    CoreUserAvatarComponent,
    IonButtons,
    IonContent,
    IonHeader,
    IonItem,
    IonLabel,
    IonList,
    IonTitle,
    IonToolbar,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryPeoplePage implements AfterViewInit, OnDestroy {
  readonly people = new CorePagedListManager(
    CoreItemsSourcesTracker.getOrCreateSource(GalleryPeopleSource, []),
    GalleryPeoplePage,
  );

  private readonly splitView = viewChild.required(CoreSplitViewComponent);

  async ngAfterViewInit(): Promise<void> {
    await this.people.reload();
    await this.people.start(this.splitView());
  }

  ngOnDestroy(): void {
    this.people.destroy();
  }

  async loadMore(done: () => void): Promise<void> {
    await this.people.load();
    done();
  }
}

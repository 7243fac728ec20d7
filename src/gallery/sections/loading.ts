import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';

import { CoreWait } from '@/services/util/wait';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNavBarButtonsComponent } from '@/ui/navbar-buttons/navbar-buttons';
import { CoreRecaptchaComponent } from '@/ui/recaptcha/recaptcha';

/** Waiting, empty and failed lists, and one that loads page by page. */
@Component({
  selector: 'gallery-loading',
  template: `
    <core-navbar-buttons prepend>
      <ion-button (click)="reload()">Reload</ion-button>
    </core-navbar-buttons>
    <core-recaptcha publicKey="key" siteUrl="https://school.example" showRequiredError />
    <div class="states">
      <core-loading />
      <core-loading message="Reading your grades" />
      <core-loading [fullscreen]="false" />
      <core-loading shape="text" />
      <core-loading shape="list" />
      <core-loading shape="activities" />
      <core-loading shape="courses" />
      <core-empty-box
        icon="far-bell"
        message="No notifications yet. New messages and grades show up here."
      />
      <core-empty-box dimmed message="No files" />
      <core-empty-box icon="fas-magnifying-glass" message="No course matches “astronomi”.">
        <ion-button fill="outline">Clear search</ion-button>
      </core-empty-box>
      <core-load-error message="The site can’t be reached." (tryAgain)="reload()" />
    </div>

    <p>
      <ion-button fill="outline" (click)="fails = !fails">Failing: {{ fails }}</ion-button>
    </p>
    <core-loading [hideUntil]="loaded">
      <ion-list>
        @for (item of items; track item) {
          <ion-item
            ><ion-label>Entry {{ item }}</ion-label></ion-item
          >
        }
      </ion-list>
      <core-infinite-loading
        [enabled]="items.length < 60"
        [error]="error"
        (action)="loadMore($event)"
      />
    </core-loading>
  `,
  styles: `
    .states > * {
      margin-block-end: var(--space-4);
      border: var(--hairline);
    }
  `,
  imports: [
    CoreEmptyBoxComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreNavBarButtonsComponent,
    CoreRecaptchaComponent,
    IonButton,
    IonItem,
    IonLabel,
    IonList,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryLoadingComponent {
  items = this.nextItems(0);
  loaded = true;
  fails = false;
  error = false;

  async reload(): Promise<void> {
    this.loaded = false;
    await CoreWait.wait(800);
    this.loaded = true;
  }

  async loadMore(complete: () => void): Promise<void> {
    await CoreWait.wait(300);
    this.error = this.fails;
    if (!this.fails) {
      this.items = [...this.items, ...this.nextItems(this.items.length)];
    }
    complete();
  }

  private nextItems(from: number): number[] {
    return Array.from({ length: 15 }, (_, index) => from + index + 1);
  }
}

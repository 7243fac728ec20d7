import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';

import { CoreLongListComponent } from '@/ui/list/long-list';

/** Thousands of rows at once, with one that is open beside the list. */
@Component({
  selector: 'gallery-long-list',
  template: `
    <core-long-list [items]="entries" [rowHeight]="48" [shownId]="shownId()">
      <ng-template let-entry>
        <ion-item
          button
          [attr.aria-current]="entry.id === shownId() ? 'page' : null"
          (click)="shownId.set(entry.id)"
        >
          <ion-label>Entry {{ entry.id }}</ion-label>
        </ion-item>
      </ng-template>
    </core-long-list>
  `,
  imports: [CoreLongListComponent, IonItem, IonLabel],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class GalleryLongListComponent {
  readonly entries = Array.from({ length: 2000 }, (_, index) => ({ id: index + 1 }));
  readonly shownId = signal(1200);
}

import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, OnDestroy, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';

import { CoreSlidesItemsManager } from '@/services/lists/slides-items-manager';
import {
  type CoreDynamicSlide,
  CoreDynamicSlidesItemsSource,
} from '@/services/lists/slides-items-source';
import { CoreWait } from '@/services/util/wait';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSwipeSlidesComponent } from '@/ui/swipe-slides/swipe-slides';

interface Day extends CoreDynamicSlide {
  date: Date;
  events?: string[];
}

class DaysSource extends CoreDynamicSlidesItemsSource<Day> {
  getItemId({ date }: Day): string {
    return date.toDateString();
  }
  getPreviousItem({ date }: Day): Day {
    return { date: nextDay(date, -1) };
  }
  getNextItem({ date }: Day): Day {
    return { date: nextDay(date, 1) };
  }
  async loadItemData(day: Day, preferOffline?: boolean): Promise<Day> {
    if (preferOffline) {
      return day;
    }
    await CoreWait.wait(200);
    const count = day.date.getDate() % 5;

    return { ...day, events: Array.from({ length: count }, (_, index) => `Event ${index + 1}`) };
  }
}

/** Slides without an end, each loaded when it is shown. */
@Component({
  selector: 'gallery-slides',
  template: `
    <p class="bar">
      <ion-button fill="outline" (click)="slides().slidePrev()">Previous day</ion-button>
      <strong>{{ title }}</strong>
      <ion-button fill="outline" (click)="slides().slideNext()">Next day</ion-button>
      <ion-button fill="outline" (click)="showFarDay()">New year</ion-button>
    </p>
    <core-swipe-slides [manager]="manager">
      <ng-template let-day="item" let-active="active">
        <core-loading [hideUntil]="day.loaded" [fullscreen]="false">
          <h2>{{ day.date | date: 'fullDate' }}</h2>
          @for (event of day.events; track event) {
            <p>
              <button type="button">{{ event }}</button>
            </p>
          } @empty {
            <p>No events</p>
          }
        </core-loading>
      </ng-template>
    </core-swipe-slides>
    <p>What stands below moves up and down with the slide.</p>
  `,
  styles: `
    .bar {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--space-2);
    }
  `,
  imports: [CoreLoadingComponent, CoreSwipeSlidesComponent, DatePipe, IonButton],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GallerySlidesComponent implements OnDestroy {
  readonly manager = new CoreSlidesItemsManager(new DaysSource({ date: new Date(2026, 2, 30) }));
  readonly slides = viewChild.required<CoreSwipeSlidesComponent<Day>>(CoreSwipeSlidesComponent);
  title = '';

  constructor() {
    this.manager.addListener({
      onSelectedItemUpdated: ({ date }) => (this.title = date.toLocaleDateString('en')),
    });
    void this.manager.getSource().load();
  }

  ngOnDestroy(): void {
    this.manager.destroy();
  }

  showFarDay(): void {
    this.slides().slideToItem({ date: new Date(2027, 0, 1) });
  }
}

function nextDay(date: Date, step: number): Date {
  const next = new Date(date);
  next.setDate(date.getDate() + step);

  return next;
}

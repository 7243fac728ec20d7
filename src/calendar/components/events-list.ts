import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import type { AddonCalendarEvent } from '../event';
import { AddonCalendarEventIconComponent } from './event-icon';

/** An event with what a list says about it. */
export interface AddonCalendarEventRow {
  event: AddonCalendarEvent;
  /** When it happens, in words. */
  time: string;
  isPast?: boolean;
}

/** Events below each other, each with its time. */
@Component({
  selector: 'addon-calendar-events-list',
  template: `
    <ul>
      @for (row of rows(); track row.event.id + ' ' + row.event.timestart) {
        <li>
          <button type="button" [class.past]="row.isPast" (click)="opened.emit(row.event.id)">
            <addon-calendar-event-icon [event]="row.event" />
            <span class="text">
              <strong
                ><bdi>{{ row.event.name }}</bdi></strong
              >
              <time>{{ row.time }}</time>
              @if (row.event.course; as course) {
                <core-format-text [text]="course.fullnamedisplay" />
              }
              @if (row.event.deleted) {
                <span class="state">
                  <ion-icon name="fas-trash" aria-hidden="true" />
                  {{ 'core.deletedoffline' | translate }}
                </span>
              } @else if (row.event.offline) {
                <core-not-sent [of]="row.event" />
              }
            </span>
          </button>
        </li>
      }
    </ul>
  `,
  styleUrl: './events-list.scss',
  imports: [
    AddonCalendarEventIconComponent,
    CoreFormatTextComponent,
    CoreNotSentComponent,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonCalendarEventsListComponent {
  readonly rows = input.required<AddonCalendarEventRow[]>();
  /** The id of the event that was tapped. */
  readonly opened = output<number>();
}

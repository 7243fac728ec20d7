import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreModIconComponent } from '@/ui/module-icon/module-icon';
import type { AddonCalendarEvent } from '../event';

/** What kind of event it is: the icon of its activity, or that of its type in the type's colour. */
@Component({
  selector: 'addon-calendar-event-icon',
  template: `
    @if (event().moduleIcon; as icon) {
      <core-mod-icon
        class="core-icon-tile"
        [modicon]="icon"
        [modname]="event().modulename ?? null"
        [componentId]="event().instance"
        [purpose]="event().purpose ?? null"
        [isBranded]="event().branded"
        [showAlt]="false"
      />
    } @else if (event().eventIcon; as icon) {
      <ion-icon
        class="core-icon-tile"
        aria-hidden="true"
        [class]="event().formattedType"
        [name]="icon"
      />
    }
    <span class="sr-only">
      {{ 'addon.calendar.type-' + event().formattedType | translate }} {{ event().iconTitle }}
    </span>
  `,
  styleUrl: './event-icon.scss',
  imports: [CoreModIconComponent, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonCalendarEventIconComponent {
  readonly event = input.required<AddonCalendarEvent>();
}

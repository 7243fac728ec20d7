import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';

import { onByDefault } from '@/ui/flag-input';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreModIconComponent } from '@/ui/module-icon/module-icon';
import { CoreDateDayOrTimePipe } from '@/ui/pipes/date-day-or-time';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import type { CoreSearchGlobalSearchResult } from '../search.contract';

/** Something that a search has found. */
@Component({
  selector: 'core-search-global-search-result',
  templateUrl: './search-result.html',
  styleUrl: './search-result.scss',
  imports: [
    CoreDateDayOrTimePipe,
    CoreFormatTextComponent,
    CoreModIconComponent,
    CoreUserAvatarComponent,
    IonIcon,
    IonItem,
    IonLabel,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreSearchGlobalSearchResultComponent {
  readonly result = input.required<CoreSearchGlobalSearchResult>();
  /** False where all results are from one course. */
  readonly showCourse = input(true, { transform: onByDefault });

  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onClick = output<void>();
}

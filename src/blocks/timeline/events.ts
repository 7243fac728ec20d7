import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreEnrolledCourseRecord } from '@/services/course/course.contract';
import { CoreTimeUtils } from '@/services/time/time-utils';
import {
  type BlockSiteItem,
  CoreBlockSiteItemComponent,
  openSiteAddress,
} from '@/ui/blocks/site-item';
import { CoreButtonWithSpinnerComponent } from '@/ui/form-controls/button-with-spinner';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import type { AddonBlockTimelineDayEvents, AddonBlockTimelineEvent } from './section';

/** Things to do, day by day. */
@Component({
  selector: 'addon-block-timeline-events',
  templateUrl: './events.html',
  styleUrl: './events.scss',
  imports: [
    CoreBlockSiteItemComponent,
    CoreButtonWithSpinnerComponent,
    CoreFormatTextComponent,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[attr.data-course-id]': 'course()?.id' },
})
export class AddonBlockTimelineEventsComponent {
  readonly events = input<AddonBlockTimelineDayEvents[]>([]);
  /** The course of all of them, which then stands above the list. */
  readonly course = input<CoreEnrolledCourseRecord>();
  /** Whether each event names its course. */
  readonly showInlineCourse = input(true, { transform: booleanAttribute });
  readonly canLoadMore = input(false, { transform: booleanAttribute });
  readonly loadingMore = input(false, { transform: booleanAttribute });
  readonly loadMore = output<void>();

  protected readonly open = openSiteAddress;

  protected dayOf({ dayTimestamp }: AddonBlockTimelineDayEvents): string {
    return CoreTimeUtils.userDate(dayTimestamp * 1000, 'core.strftimedaydate');
  }

  protected timeOf({ timesort }: AddonBlockTimelineEvent): string {
    return CoreTimeUtils.userDate(timesort * 1000, 'core.strftimetime24');
  }

  protected itemOf(event: AddonBlockTimelineEvent): BlockSiteItem {
    return {
      ...event,
      name: event.activityname || event.name,
      contextInstanceId: event.id,
      courseId: event.course?.id,
      modname: event.modulename,
    };
  }
}

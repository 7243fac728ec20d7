import { ChangeDetectionStrategy, Component, Input, OnInit } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import {
  ALL_COURSES_ID,
  type CoreCourseChoice,
  CoreCoursesHelper,
} from '@/services/course/courses-helper';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreEvents } from '@/services/events/events';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import {
  AddonCalendarEventIcons,
  AddonCalendarEventType,
  type AddonCalendarFilter,
  noFilter,
} from '../event';
import { AddonCalendarProvider } from '../services/calendar';

/** Chooses which kinds of events show, and of which course. */
@Component({
  selector: 'addon-calendar-filter',
  templateUrl: './filter.html',
  styleUrl: './filter.scss',
  imports: [
    CoreFormatTextComponent,
    FormsModule,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonList,
    IonRadio,
    IonRadioGroup,
    IonSpinner,
    IonTitle,
    IonToggle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonCalendarFilterComponent implements OnInit {
  @Input() courses: CoreCourseChoice[] = [];
  @Input() filter: AddonCalendarFilter = noFilter();

  protected courseId = ALL_COURSES_ID;
  protected readonly types = Object.values(AddonCalendarEventType);
  protected readonly typeIcons = AddonCalendarEventIcons;
  protected sortedCourses: CoreCourseChoice[] = [];
  protected isReading = false;

  async ngOnInit(): Promise<void> {
    this.courseId = this.filter.courseId || ALL_COURSES_ID;
    if (!this.courses.length) {
      // The page below waits for them, too.
      this.isReading = true;
      const reading = CoreCoursesHelper.getCoursesForPopover(this.filter.courseId);
      this.courses = (await CoreUtils.ignoreErrors(reading))?.courses ?? [];
      this.isReading = false;
    }
    const nameOf = ({ shortname = '' }: CoreCourseChoice) => shortname.toLowerCase();
    this.sortedCourses = this.courses.toSorted(
      (a, b) =>
        Number(b.id === ALL_COURSES_ID) - Number(a.id === ALL_COURSES_ID) ||
        nameOf(a).localeCompare(nameOf(b)),
    );
  }

  /** Where only site and personal events show, a course makes no difference. */
  protected get canChooseCourse(): boolean {
    const { course, category, group } = this.filter;

    return course || category || group;
  }

  protected onChange(): void {
    if (this.courses.length) {
      const course =
        this.courseId > 0 ? this.courses.find(({ id }) => id === Number(this.courseId)) : undefined;
      this.filter.courseId = course?.id;
      this.filter.categoryId = course?.categoryid;
    }
    this.filter.filtered = !!this.filter.courseId || this.types.some((type) => !this.filter[type]);
    CoreEvents.trigger(AddonCalendarProvider.FILTER_CHANGED_EVENT, this.filter);
  }

  protected closeModal(): void {
    void UiModals.dismiss();
  }
}

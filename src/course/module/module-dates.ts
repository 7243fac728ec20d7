import { ChangeDetectionStrategy, Component, input } from '@angular/core';

import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreDateInCoursePipe } from '@/ui/pipes/date-in-course';

/** When an activity opens, is due or closes. */
@Component({
  selector: 'core-course-module-dates',
  template: `
    @for (date of dates(); track date.id) {
      <p>
        <strong>{{ date.label }}</strong>
        {{ date.timestamp | coreDateInCourse: date.relativeto }}
      </p>
    }
  `,
  styles: `
    p {
      margin: 0;
      color: var(--text-quiet);
      font-size: var(--text-small);
    }
  `,
  imports: [CoreDateInCoursePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCourseModuleDatesComponent {
  readonly dates = input.required<NonNullable<CoreCourseModuleData['dates']>>();
}

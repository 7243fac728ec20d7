import type { CoreCourseChoice } from '@/services/course/courses-helper';
import { CoreModals } from '@/services/dialogs/modals';
import type { AddonCalendarFilter } from '../event';

/** Opens the panel in which people choose which events show. It changes the record in place, and tells of each change. */
export async function openCalendarFilter(
  courses: CoreCourseChoice[],
  filter: AddonCalendarFilter,
): Promise<void> {
  const { AddonCalendarFilterComponent } = await import('./filter');
  await CoreModals.openSideModal({
    component: AddonCalendarFilterComponent,
    componentProps: { courses, filter },
  });
}
